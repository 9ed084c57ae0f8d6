// Enter in the one-line input is OK, Escape is Cancel.
export default (page) => {
  const input = () => page.find("input:not([hidden]), textarea:not([hidden])");
  page.on("", "focus", () => (input() ?? page.find("[data-click=cancel]")).focus());
  page.find("form").onsubmit = (event) => {
    event.preventDefault();
    page.send("", "ok", { value: input()?.value ?? "" });
  };
  page.root.addEventListener("keydown", ({ key }) => key === "Escape" && page.send("", "cancel"));
};
