// Enter goes from the name to the password, and from there logs in. Whoever was at work when the session ended is told so.
export default (page) => {
  page.find("#lblIncheiata").hidden = (document.body.dataset.ended ?? "login") === "login";
  delete document.body.dataset.ended;
  const [user, password] = ["#edtUser", "#edtPassword"].map(page.find);
  user.onkeydown = (event) => {
    if (event.key !== "Enter") return;
    event.preventDefault();
    password.focus();
  };
  page.find("form").onsubmit = (event) => {
    event.preventDefault();
    page.send("", "btnOK", { user: user.value, password: password.value });
    password.value = "";
  };
};
