// The browser's half of a page. Its HTML names the values and events of the C++ half by attributes; they belong to the
// nearest data-part around them, else to the page itself. Values only ever become texts, never HTML.
//
//   data-t                 the element's text is a caption, to be translated
//   data-text="key"        shows the value
//   data-value="key"       an input, box or list that shows the value and sends it up when the user changes it
//   data-options="key"     the entries of a list
//   data-shown="key"       there only while the value is true;  data-disabled="key": the reverse of usable
//   data-image="key"       a picture whose address is the value
//   data-click="event"     sends the event, with data-index as "index"; with data-confirm after asking
//   data-pressed="key"     a button that is pressed while the value equals its data-index
//   data-size              sends "size" with width, height and devicePixelRatio whenever the element is resized
//   data-grid="part"       a TWebGrid
//
// NAME.js, where there is one, exports a function that gets the new Page.
import { Grid } from "/web/grid.js";

let texts = {};

export const translate = (caption) => texts[caption] ?? caption;

function translateAll(root) {
  for (const element of root.querySelectorAll("[data-t]")) {
    element.dataset.t ||= element.textContent.trim().replace(/\s+/g, " ");
    element.textContent = translate(element.dataset.t);
  }
}

export function setTexts(translated) {
  texts = translated;
  translateAll(document);
}

const partOf = (element) => element.closest("[data-part]")?.dataset.part ?? "";

const SHOW = {
  options(list, entries, page) {
    list.replaceChildren(...entries.map((entry) => new Option(entry, entry)));
    list.value = page.value(partOf(list), list.dataset.value) ?? "";
  },
  text: (element, text) => (element.textContent = text),
  value: (input, value) => (input[input.type === "checkbox" ? "checked" : "value"] = value),
  shown: (element, shown) => (element.hidden = !shown),
  disabled: (element, disabled) => (element.disabled = disabled),
  pressed: (button, index) => button.setAttribute("aria-pressed", index === Number(button.dataset.index)),
  image(picture, address) {
    picture.hidden = !address;
    address ? (picture.src = address) : picture.removeAttribute("src");
  },
};

export class Page {
  #send;
  #values = new Map(); // by "part/key"
  #listeners = new Map();
  #grids = [];
  #sized = new ResizeObserver((changes) => changes.forEach(({ target }) => this.#sendSize(target)));
  #ended = new AbortController();

  constructor(id, { name, content, start }, send) {
    this.id = id;
    this.#send = send;
    this.root = document.createElement("section");
    this.root.className = "page";
    this.root.dataset.name = name;
    this.root.append(content.cloneNode(true));
    document.getElementById("pages").append(this.root);
    this.adopt(this.root);
    start?.(this);
    this.root.querySelector("[autofocus]")?.focus();
  }

  get ended() {
    return this.#ended.signal; // for listeners outside the page
  }
  get isTop() {
    return !this.root.inert;
  }
  find = (selector) => this.root.querySelector(selector);
  value = (part, key) => this.#values.get(`${part}/${key}`);

  // Resolves when the answer has been shown.
  send(part, name, args = {}) {
    return this.#send({ page: this.id, part, name, args });
  }

  // The same, to the page that is on top when the event's turn comes: a code may wait while others open and close pages.
  sendToTop(name, args) {
    return this.#send({ part: "", name, args });
  }

  // The listener gets each new value of that key, and each time that it is told.
  on(part, key, listener) {
    this.#listeners.set(`${part}/${key}`, listener);
  }

  // Brings elements to life that the page has added.
  adopt(root) {
    translateAll(root);
    for (const input of root.querySelectorAll("[data-value]"))
      input.onchange = () => {
        const value = input.type === "checkbox" ? input.checked : input.value;
        this.#values.set(`${partOf(input)}/${input.dataset.value}`, value);
        this.send(partOf(input), input.dataset.value, { value });
      };
    for (const button of root.querySelectorAll("[data-click]"))
      button.onclick = () => {
        if ("confirm" in button.dataset && !confirm(`${button.textContent}?`)) return;
        this.send(partOf(button), button.dataset.click, { index: Number(button.dataset.index) });
      };
    for (const element of root.querySelectorAll("[data-size]")) this.#sized.observe(element);
    this.#grids = this.#grids.filter((grid) => grid.keptWhileShown());
    for (const element of root.querySelectorAll("[data-grid]")) this.#grids.push(new Grid(this, element));
  }

  show(parts, isTop) {
    this.root.inert = !isTop;
    for (const { name, values, told } of parts) {
      for (const [key, value] of Object.entries(values)) this.#values.set(`${name}/${key}`, value);
      for (const [key, value] of Object.entries(values)) this.#showValue(name, key, value);
      for (const grid of this.#grids) if (grid.part === name) grid.show(values, told);
      for (const [key, value] of told) this.#listeners.get(`${name}/${key}`)?.(value);
    }
  }

  remove() {
    this.#ended.abort();
    this.#sized.disconnect();
    this.root.remove();
    this.#grids.forEach((grid) => grid.keptWhileShown());
  }

  #showValue(part, key, value) {
    for (const [kind, show] of Object.entries(SHOW))
      for (const element of this.root.querySelectorAll(`[data-${kind}="${key}"]`))
        if (partOf(element) === part) show(element, value, this);
    this.#listeners.get(`${part}/${key}`)?.(value);
  }

  #sendSize(element) {
    clearTimeout(element.sizeTimer);
    const send = () => {
      const { offsetWidth: width, offsetHeight: height } = element;
      if (width > 0) this.send(partOf(element), "size", { width, height, devicePixelRatio });
    };
    // The first size goes at once; of those while the user drags, only the last.
    element.sizeTimer === undefined ? (send(), (element.sizeTimer = 0)) : (element.sizeTimer = setTimeout(send, 200));
  }
}
