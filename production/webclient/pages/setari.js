// The settings page: its tabs, the upload of a sound, and the print agent's list of printers.
import { agent } from "/app/agent.js";

function leagaTaburile(page, bara) {
  const butoane = [...bara.querySelectorAll("[data-tab]")];
  const alege = (ales) => {
    for (const buton of butoane) {
      buton.setAttribute("aria-pressed", buton === ales);
      page.find(`#${buton.dataset.tab}`).hidden = buton !== ales;
    }
  };
  for (const buton of butoane) buton.onclick = () => alege(buton);
  alege(butoane[0]);
}

function leagaIncarcarea(page) {
  const alegere = page.find("#fisier");
  page.find("#btnUpload").onclick = () => alegere.click();
  alegere.onchange = () => {
    const [fisier] = alegere.files;
    const cititor = new FileReader();
    cititor.onload = () => page.send("tabConfiguratii", "upload", { name: fisier.name, content: cititor.result.split(",")[1] });
    cititor.readAsDataURL(fisier);
    alegere.value = "";
  };
}

export default function (page) {
  for (const bara of page.root.querySelectorAll("nav")) leagaTaburile(page, bara);
  leagaIncarcarea(page);

  const arataMarimea = () => {
    page.find("#latime").textContent = innerWidth;
    page.find("#inaltime").textContent = innerHeight;
    page.find("#densitate").textContent = devicePixelRatio;
  };
  arataMarimea();
  addEventListener("resize", arataMarimea, { signal: page.ended });

  agent.laSetari = (PrnList) => page.send("", "ClientPrinterSettings", { PrnList });
  agent.cereImprimantele();
}
