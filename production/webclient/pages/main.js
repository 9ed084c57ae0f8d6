// The main page: builds the layout from the frames' templates, and does what only a browser can: sound, scrolling, full
// screen, and the way to the print agent.
import { agent } from "/app/agent.js";
import { porneste } from "/app/cititor.js";
import { construieste } from "/app/forma.js";

const SUPRAPUNERE = 30; // pixels of a document's page that stay in sight after turning it
const LATIME_DESEN = 225; // pixels of the screen itself

function leagaDocumentul(page) {
  const casuta = () => page.find(".document");
  page.on("document", "laInceput", () => casuta().scrollTo(0, 0));
  page.on("document", "pagina", (sens) => casuta().scrollBy(0, sens * (casuta().clientHeight - SUPRAPUNERE)));
  page.on("document", "tipareste", (mesaj) => agent.trimite(mesaj));
}

function leagaRaportul(page) {
  let adresa = "";
  page.on("raportOpti", "pdf", (pdf) => {
    URL.revokeObjectURL(adresa);
    adresa = pdf && URL.createObjectURL(new Blob([Uint8Array.from(atob(pdf), (c) => c.charCodeAt(0))], { type: "application/pdf" }));
    page.find("#uURLfOptiPDF").src = adresa ? `${adresa}#navpanes=0&view=FitH` : "about:blank";
  });
  // A touch on the report gives it the keyboard, and with it the scanner's codes.
  const iaTastatura = () => document.activeElement.id === "uURLfOptiPDF" && document.activeElement.blur();
  addEventListener("blur", () => setTimeout(iaTastatura), { signal: page.ended });
}

function leagaUrmarirea(page) {
  const marcheaza = () => {
    const ales = page.value("urmarire", "ales");
    page.root.querySelectorAll("#dbgDesenFer img").forEach((desen, index) => desen.classList.toggle("ales", index === ales));
  };
  page.on("urmarire", "ales", marcheaza);
  page.on("urmarire", "desene", (desene) => {
    const imagine = (src, index) => {
      const onclick = () => page.send("urmarire", "fereastra", { index });
      return Object.assign(new Image(), { src, onclick, width: LATIME_DESEN / devicePixelRatio });
    };
    page.find("#dbgDesenFer").replaceChildren(...desene.map(imagine));
    marcheaza();
  });
  page.root.addEventListener("keydown", (event) => {
    if (event.target.id !== "edtCiclu" || event.key !== "Enter") return;
    event.target.blur();
    page.send("urmarire", "reimprospateaza");
  });
}

export default function (page) {
  porneste(page, {
    arata: (cod) => (/^USER/i.test(cod) ? "•".repeat(cod.length) : cod),
    cuLipire: true,
    insotire: () => ({ agent: agent.stare() }),
  });

  page.on("", "forma", (forma) => {
    const radacina = construieste(forma, (panou, nume) => {
      panou.dataset.part = nume;
      panou.append(page.find(`template[data-frame="${nume}"]`).content.cloneNode(true));
    });
    page.find("#pnlFormaXML").replaceChildren(radacina);
    page.adopt(radacina);
  });
  page.on("", "culoareMesaj", (culoare) => (page.root.dataset.culoare = culoare));
  page.on("", "ecranComplet", () => document.documentElement.requestFullscreen?.().catch(() => {}));
  page.on("wndCode", "stare", (stare) => (page.find('[data-part="wndCode"]').dataset.stare = stare));

  let audioOK = null;
  page.on("", "fisierSunetOK", (nume) => (audioOK = nume ? new Audio(`files/${encodeURIComponent(nume)}`) : null));
  page.on("", "sunetOK", () => {
    audioOK?.load();
    audioOK?.play().catch(() => {});
  });

  page.on("", "gazdaAgent", (gazda) => agent.conecteaza(gazda));
  page.ended.addEventListener("abort", () => agent.inchide());
  leagaDocumentul(page);
  leagaRaportul(page);
  leagaUrmarirea(page);
}
