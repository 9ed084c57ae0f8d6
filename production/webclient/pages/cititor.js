// Collects the keys of a scanner, or of a person, into codes. A scanner types fast: its code ends with Enter or with a short
// silence, and counts alone, whatever was typed before. All else is typed by hand and ends with Enter.
const LINISTE = 100; // ms
const CEL_MAI_SCURT = 4;
const IN_MEDIE = 50; // ms from one key of a scanner to the next, at most

// What is under way outlives the page: codes may come while the login page and the main page take each other's place.
let tastat = ""; // since the last code
let sir = ""; // since the last silence
let prima, ultima; // when its first and last keys were pressed
let aratat = ""; // what the code field shows
let inAsteptare = 0; // codes without an answer yet

// A date is picked, not typed: its input keeps the focus afterwards, and would take the next code for a date.
const seScrieIn = (element) => element.matches("textarea, input:not([type=checkbox], [type=date])");

// "arata" gives what the code field shows of a code. With "cuLipire" Ctrl+V reads the clipboard as a code.
// What "insotire" gives goes to the server with each code.
export function porneste(page, { arata, cuLipire = false, insotire = () => ({}) }) {
  const camp = page.find("#edtInput");
  let ceas;

  function afiseaza(cod) {
    aratat = cod;
    camp.textContent = arata(cod);
    camp.dataset.stare = "citire";
  }

  function trimite(cod) {
    clearTimeout(ceas);
    tastat = sir = "";
    if (!cod) return;
    afiseaza(cod);
    ++inAsteptare;
    page.sendToTop("newbarcode", { barcode: cod, ...insotire() }).then(() => --inAsteptare);
  }

  const alCititorului = () => sir.length >= CEL_MAI_SCURT && ultima - prima <= IN_MEDIE * (sir.length - 1);

  function dupaLiniste() {
    if (alCititorului()) trimite(sir);
    else sir = "";
  }

  function asteaptaLinistea() {
    clearTimeout(ceas);
    ceas = setTimeout(dupaLiniste, LINISTE);
  }

  function adauga(tasta, ora) {
    if (!sir) prima = ora;
    ultima = ora;
    sir += tasta;
    afiseaza((tastat += tasta));
    asteaptaLinistea();
  }

  function sterge() {
    sir = "";
    afiseaza((tastat = tastat.slice(0, -1)));
  }

  function NVKeyDown(event) {
    const comanda = (event.ctrlKey && !event.altKey) || event.metaKey; // Ctrl with Alt is AltGr
    if (!page.isTop || seScrieIn(event.target) || comanda) return;
    if (event.key === "Enter" && !tastat && event.target.closest("dialog, option")) return;
    if (sir && event.timeStamp - ultima > LINISTE) dupaLiniste(); // the page was busy, and its clock is late
    if (event.key === "Enter") trimite(alCititorului() ? sir : tastat);
    else if (event.key === "Backspace" && tastat) sterge();
    else if (event.key.length === 1) adauga(event.key, event.timeStamp);
    else return;
    event.preventDefault(); // a scanner's keys must not work the button or list that was used last
  }

  document.addEventListener("keydown", NVKeyDown, { signal: page.ended });
  // A code that is scanned into an input does not come here, and must not pass for the accepted one before it.
  page.root.addEventListener("focusin", ({ target }) => seScrieIn(target) && delete camp.dataset.stare);
  if (cuLipire) {
    const lipeste = (event) => page.isTop && !seScrieIn(event.target) && trimite(event.clipboardData.getData("text").trim());
    document.addEventListener("paste", lipeste, { signal: page.ended });
  }
  page.ended.addEventListener("abort", () => clearTimeout(ceas));

  // The field takes the colour of an answer only when that is the answer to the last code.
  page.on("", "cod", (stare) => {
    if (inAsteptare > 1 || tastat) return;
    camp.dataset.stare = stare;
    if (stare === "logat" || stare === "") camp.textContent = "";
  });

  // When no code has opened this page, what was typed by hand on the last one was given up there.
  if (inAsteptare === 0) tastat = sir;
  if (tastat || inAsteptare > 1) afiseaza(aratat); // one of them has just opened this page
  if (sir) asteaptaLinistea();
}
