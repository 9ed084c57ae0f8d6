// The browser's end of a session. Events wait in one queue and go up one at a time, numbered; one whose answer does not come
// is sent again under the same number, so that each is handled once and in its order.
import { Page, translate, setTexts } from "/web/page.js";

const LOOK_EVERY = 3000; // ms without an event until the page asks whether the server is still there
const RETRY_AFTER = 1000;
const RESTART_AFTER = 3000; // a session that had no page to show
const ANSWER_WITHIN = 30000;
const LARGEST_EVENT = Number(document.body.dataset.largestEvent) - 100; // bytes, without its number

const trouble = document.getElementById("trouble");
const message = document.getElementById("message");
const templates = new Map();
const queue = [];
let pages = [];
let sessionId = "";
let number = 0;
let unanswered = 0; // actions that were lost with their sessions: the login page tells of them until somebody has logged in
let wake = () => {};

const pause = (ms) => new Promise((resume) => setTimeout(resume, ms));

function showTrouble(text) {
  trouble.firstElementChild.textContent = text;
  trouble.hidden = false;
}

function showMessage(text) {
  const shown = message.querySelector("p");
  shown.textContent = message.open ? `${shown.textContent}\n${text}` : text;
  if (!message.open) message.showModal();
}

function showUnanswered() {
  if (unanswered === 1) showMessage(translate("Ultima acțiune nu a primit răspuns. Repetați-o."));
  if (unanswered > 1) showMessage(`${translate("Acțiuni fără răspuns, care trebuie repetate:")} ${unanswered}`);
}

function closeMessage() {
  unanswered = 0;
  message.close();
}

function download({ name, type, base64 }) {
  const href = URL.createObjectURL(new Blob([Uint8Array.from(atob(base64), (byte) => byte.charCodeAt(0))], { type }));
  Object.assign(document.createElement("a"), { href, download: name }).click();
  setTimeout(() => URL.revokeObjectURL(href), ANSWER_WITHIN);
}

// Resolves with the body of the answer, or with null when the session is gone.
async function post(address, body) {
  for (;;) {
    try {
      const signal = AbortSignal.timeout(ANSWER_WITHIN);
      const answer = await fetch(address, { method: "POST", headers: { "X-Session": sessionId || "-" }, body, signal });
      if (answer.ok) return await answer.text();
      if (answer.status !== 503) return null;
    } catch {
      // No answer: the same as a server that is too busy to give one.
    }
    showTrouble(translate("Serverul nu răspunde"));
    await pause(RETRY_AFTER);
  }
}

// Resolves when the event's answer has been shown. The server would cut off an event that is too large, again and again.
async function send(event) {
  if (!event.page) message.close(); // only codes name none, and a scanner cannot press the button
  if (new Blob([JSON.stringify(event)]).size > LARGEST_EVENT) return showMessage(translate("Fișierul sau textul este prea mare."));
  await new Promise((answered) => {
    queue.push({ event, answered });
    wake();
  });
}

function show(answer) {
  document.documentElement.dataset.theme = answer.theme;
  if (answer.texts) setTexts(answer.texts);
  for (const page of pages) if (!answer.pages.some(({ id }) => id === page.id)) page.remove();
  pages = answer.pages.map(({ id, name }) => pages.find((page) => page.id === id) ?? new Page(id, templates.get(name), send));
  pages.forEach((page, i) => page.show(answer.pages[i].parts, i === pages.length - 1));
}

// Returns when the session has ended.
async function converse() {
  for (let first = true; ; first = false) {
    if (!first && queue.length === 0) await Promise.race([pause(LOOK_EVERY), new Promise((resume) => (wake = resume))]);
    const { event, answered } = (!first && queue[0]) || {};
    document.body.classList.toggle("waiting", Boolean(event)); // for a page that says so when it takes long
    const text = await post(event ? "/event" : "/look", JSON.stringify({ ...event, number: ++number }));
    document.body.classList.remove("waiting");
    if (text === null) return;
    if (event) queue.shift();
    const answer = JSON.parse(text);
    show(answer);
    answered?.();
    if (answer.pages.length === 0) {
      showTrouble(answer.messages.join("\n"));
      return pause(RESTART_AFTER);
    }
    trouble.hidden = true;
    if (unanswered > 0 && answer.pages[0].name !== "login") closeMessage();
    if (!message.open) showUnanswered(); // at first, and again after each code, which has closed it
    answer.messages.forEach(showMessage);
    answer.downloads?.forEach(download);
  }
}

message.oncancel = message.querySelector("button").onclick = closeMessage;
addEventListener("pagehide", () => fetch("/leave", { method: "POST", headers: { "X-Session": sessionId }, keepalive: true }));
for (const template of document.querySelectorAll("template[data-page]")) {
  const { page, script } = template.dataset;
  templates.set(page, { name: page, content: template.content, start: script ? (await import(script)).default : null });
}
for (;;) {
  sessionId = await post("/session");
  if (sessionId === null) {
    showTrouble(translate("Serverul nu răspunde"));
    await pause(RESTART_AFTER);
    continue;
  }
  await converse();
  const lost = queue.splice(0);
  const count = lost.filter(({ event }) => event.name !== "size").length;
  unanswered += count;
  if (count > 0 && message.open) showUnanswered(); // below what it says; without a message the login page shows it
  for (const { answered } of lost) answered(); // so that nobody goes on waiting for them
  if (pages.length > 0) document.body.dataset.ended = pages[0].root.dataset.name; // a login page may say why it is back
  for (const page of pages.splice(0)) page.remove();
}
