// Collects the keys of a scanner, or of a person, into codes. A scanner's code ends with Enter or with a short silence. What is
// too short to be a code after such a silence, or only "USER", is being typed by hand and ends with Enter alone.
const LINISTE = 100; // ms
const CEL_MAI_SCURT = 4;

// A date is picked, not typed: its input keeps the focus afterwards, and would take the next code for a date.
const seScrieIn = (element) => element.matches("textarea, input:not([type=checkbox], [type=date])");

// "arata" gives what the code field shows of a code. With "cuLipire" Ctrl+V reads the clipboard as a code.
// What "insotire" gives goes to the server with each code.
export function porneste(page, { arata, cuLipire = false, insotire = () => ({}) }) {
  const camp = page.find("#edtInput");
  let valoare = "";
  let nvFastRead = true;
  let ceas;
  let inAsteptare = 0; // codes without an answer yet

  function afiseaza(cod) {
    camp.textContent = arata(cod);
    camp.dataset.stare = "citire";
  }

  function trimite(cod) {
    clearTimeout(ceas);
    valoare = "";
    nvFastRead = true;
    if (!cod) return;
    afiseaza(cod);
    ++inAsteptare;
    page.send("", "newbarcode", { barcode: cod, ...insotire() }).then(() => --inAsteptare);
  }

  function dupaLiniste() {
    if (valoare.length < CEL_MAI_SCURT || valoare.toUpperCase() === "USER") nvFastRead = false;
    else trimite(valoare);
  }

  function NVKeyDown(event) {
    const comanda = (event.ctrlKey && !event.altKey) || event.metaKey; // Ctrl with Alt is AltGr
    if (!page.isTop || seScrieIn(event.target) || comanda) return;
    if (event.key === "Enter" && !valoare && event.target.closest("dialog")) return;
    if (event.key === "Enter") trimite(valoare);
    else if (event.key === "Backspace" && !nvFastRead) afiseaza((valoare = valoare.slice(0, -1)));
    else if (event.key.length === 1) afiseaza((valoare += event.key));
    else return;
    event.preventDefault(); // a scanner's keys must not work the button or list that was used last
    clearTimeout(ceas);
    if (nvFastRead && valoare) ceas = setTimeout(dupaLiniste, LINISTE);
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
    if (inAsteptare > 1 || valoare) return;
    camp.dataset.stare = stare;
    if (stare === "logat" || stare === "") camp.textContent = "";
  });
}
