// The workstation's print agent, a local program on a WebSocket. What is sent while it is not connected is dropped.
const RECONECTARE = 10000; // ms

let nv_socket = null;
let ceas;

export const agent = {
  laSetari: null, // gets the agent's list of printers

  conecteaza(gazda) {
    this.inchide();
    try {
      nv_socket = new WebSocket(`ws://${gazda}:56001`);
    } catch {
      return; // no name of a host
    }
    nv_socket.onmessage = ({ data }) => {
      const mesaj = JSON.parse(data);
      if (mesaj.action === "settings") this.laSetari?.(mesaj.PrnList);
    };
    nv_socket.onclose = () => (ceas = setTimeout(() => this.conecteaza(gazda), RECONECTARE));
  },

  inchide() {
    clearTimeout(ceas);
    if (nv_socket) nv_socket.onclose = null;
    nv_socket?.close();
    nv_socket = null;
  },

  trimite(text) {
    if (nv_socket?.readyState === WebSocket.OPEN) nv_socket.send(text);
  },
};
