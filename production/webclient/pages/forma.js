// Builds a panel layout (FormaPentruPagina) of nested boxes, with a splitter between each side panel and its centre.
const DIRECTII = { west: "row", east: "row-reverse", north: "column", south: "column-reverse" };

function element(clasa) {
  return Object.assign(document.createElement("div"), { className: clasa });
}

function splitter(lateral, directie) {
  const bara = element("splitter");
  const [marime, loc] = directie.startsWith("row") ? ["offsetWidth", "clientX"] : ["offsetHeight", "clientY"];
  bara.style.cursor = loc === "clientX" ? "col-resize" : "row-resize";
  bara.onpointerdown = (start) => {
    const initiala = lateral[marime];
    const sens = directie.endsWith("reverse") ? -1 : 1;
    bara.setPointerCapture(start.pointerId);
    bara.onpointermove = (event) => (lateral.style.flexBasis = `${Math.max(0, initiala + sens * (event[loc] - start[loc]))}px`);
    bara.onlostpointercapture = () => (bara.onpointermove = null);
  };
  return bara;
}

// "umple" gets each leaf's box and what the server says it holds.
export function construieste(forma, umple) {
  const panou = element(forma.lateral ? "impartit" : "cadran");
  if (!forma.lateral) {
    if (forma.continut) umple(panou, forma.continut);
    return panou;
  }
  const directie = DIRECTII[forma.regiune] ?? "column";
  const lateral = construieste(forma.lateral, umple);
  lateral.style.flex = "0 1 50%";
  lateral.style.flexBasis = /^\d+$/.test(forma.marime) ? `${forma.marime}px` : forma.marime || "50%";
  panou.style.flexDirection = directie;
  panou.append(lateral, splitter(lateral, directie), construieste(forma.centru, umple));
  return panou;
}
