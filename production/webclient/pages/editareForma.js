// Draws the layout editor's tree and preview.
import { construieste } from "/app/forma.js";

export default function (page) {
  const nod = ({ id, text, nivel, ales }) => {
    const buton = Object.assign(document.createElement("button"), { textContent: text });
    buton.onclick = () => page.send("", "alege", { index: id });
    buton.style.paddingLeft = `${12 + 24 * nivel}px`;
    buton.setAttribute("aria-pressed", ales);
    return buton;
  };
  page.on("", "arbore", (noduri) => page.find("#arbore").replaceChildren(...noduri.map(nod)));

  const cadran = (panou, { text, ales }) => {
    panou.textContent = text;
    panou.classList.toggle("ales", ales);
  };
  page.on("", "forma", (forma) => page.find("#pnlBaza").replaceChildren(construieste(forma, cadran)));
}
