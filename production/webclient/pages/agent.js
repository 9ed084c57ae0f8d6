// The workstation's print agent, a local program on a WebSocket. What is sent while it is not connected is dropped.
const RECONECTARE = 10000; // ms

let nv_socket = null;
let ceas;
let areImprimante = true; // until it says that it has none

export const agent = {
  laSetari: null, // gets the agent's list of printers

  conecteaza(gazda) {
    this.inchide();
    try {
      nv_socket = new WebSocket(`ws://${gazda}:56001`);
    } catch {
      return; // no name of a host
    }
    nv_socket.onopen = () => this.cereImprimantele();
    nv_socket.onmessage = ({ data }) => {
      const mesaj = JSON.parse(data);
      if (mesaj.action !== "settings") return;
      areImprimante = mesaj.PrnList !== "";
      this.laSetari?.(mesaj.PrnList);
    };
    nv_socket.onclose = () => (ceas = setTimeout(() => this.conecteaza(gazda), RECONECTARE));
  },

  inchide() {
    clearTimeout(ceas);
    if (nv_socket) nv_socket.onclose = null;
    nv_socket?.close();
    nv_socket = null;
  },

  // What a document would meet now.
  stare() {
    if (nv_socket?.readyState !== WebSocket.OPEN) return "lipsa";
    return areImprimante ? "gata" : "faraImprimante";
  },

  cereImprimantele() {
    this.trimite(JSON.stringify({ action: "GetSettings" }));
  },

  trimite(text) {
    if (nv_socket?.readyState === WebSocket.OPEN) nv_socket.send(text);
  },
};
