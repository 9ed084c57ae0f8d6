// Shows a TWebGrid with Tabulator. The server sorts, filters, selects and stores; a right click on a title chooses the
// columns and clears the filters.
import { TabulatorFull as Tabulator } from "/web/tabulator_esm.min.js";
import { translate } from "/web/page.js";

const escaped = (text) => Object.assign(document.createElement("span"), { textContent: text }).innerHTML;
const measure = document.createElement("canvas").getContext("2d");

// Black or white, whichever can be read on that colour.
export function inkOn(color) {
  const [r, g, b] = [1, 3, 5].map((at) => parseInt(color.slice(at, at + 2), 16));
  return 0.299 * r + 0.587 * g + 0.114 * b > 140 ? "#000" : "#fff";
}

const PAGER = { first: "«", prev: "‹", next: "›", last: "»", first_title: "", prev_title: "", next_title: "", last_title: "", page_title: "" };

export class Grid {
  #page;
  #element;
  #table;
  #ready;

  constructor(page, element) {
    this.part = element.dataset.grid;
    this.#page = page;
    this.#element = element;
    this.#table = new Tabulator(element.appendChild(document.createElement("div")), {
      height: "100%",
      layout: "fitColumns",
      index: "key",
      keybindings: false,
      pagination: "rows" in element.dataset,
      paginationSize: Number(element.dataset.rows ?? 0),
      langs: { default: { pagination: PAGER } },
      popupContainer: page.root,
      rowFormatter: (row) => row.getElement().classList.toggle("current", row.getIndex() === this.#value("current")),
    });
    this.#ready = new Promise((built) => this.#table.on("tableBuilt", built));
    this.#table.on("rowClick", (_, row) => this.#send("select", { row: row.getIndex() }));
  }

  // Destroys a grid that has left the page.
  keptWhileShown() {
    if (!this.#element.isConnected) this.#ready.then(() => this.#table.destroy());
    return this.#element.isConnected;
  }

  show(changed, told) {
    this.#ready = this.#ready.then(async () => {
      if (!this.#element.isConnected) return;
      if (changed.columns) this.#table.setColumns(changed.columns.map((column, i) => this.#column(column, i)));
      if (changed.columns || changed.rows || told.length) await this.#showRows(Boolean(changed.columns));
      if (changed.columns || changed.filters || told.length) this.#showFilters();
      for (const row of this.#table.getRows()) row.getElement().classList.toggle("current", row.getIndex() === this.#value("current"));
    });
  }

  #value = (key) => this.#page.value(this.part, key);
  #send = (name, args) => this.#page.send(this.part, name, args);

  async #showRows(anew) {
    const rows = this.#value("rows").map(([key, ...cells]) => {
      const row = { key, colors: {} };
      cells.forEach((cell, i) => ([row[`c${i}`], row.colors[`c${i}`]] = Array.isArray(cell) ? cell : [cell]));
      return row;
    });
    const shown = this.#table.getData();
    // The same rows are changed where they stand, so that a cell which is being edited stays open.
    const same = !anew && rows.length > 0 && shown.length === rows.length && shown.every(({ key }, i) => key === rows[i].key);
    await (same ? this.#table.updateData(rows) : this.#table.replaceData(rows));
  }

  #column(column, i) {
    const { field, title, visible, editable, check, lines, choices, number, sorts, filters, flex } = column;
    const edit = (cell, text) => this.#send("edit", { row: cell.getRow().getIndex(), field, text });
    return {
      field: `c${i}`,
      title: escaped(title),
      titleFormatter: filters ? () => this.#titleWithFilter(field, title) : undefined,
      visible,
      widthGrow: flex,
      minWidth: this.#width(column, i),
      hozAlign: check ? "center" : number ? "right" : "left",
      variableHeight: lines,
      cssClass: lines ? "lines" : "",
      headerSort: false,
      headerClick: () => sorts && this.#send("sort", { field }),
      headerContextMenu: () => this.#menu(),
      formatter(cell) {
        const color = cell.getData().colors[`c${i}`];
        Object.assign(cell.getElement().style, { background: color ?? "", color: color ? inkOn(color) : "" });
        return check ? (cell.getValue().trim() ? "☑" : "☐") : escaped(cell.getValue());
      },
      editor: editable && !check && (choices.length ? "list" : lines ? "textarea" : "input"),
      editorParams: choices.length ? { values: choices } : {},
      cellEdited: (cell) => edit(cell, cell.getValue()),
      cellClick: (_, cell) => editable && check && edit(cell, cell.getValue().trim() ? "" : "X"),
    };
  }

  #titleWithFilter(field, title) {
    const input = Object.assign(document.createElement("input"), { type: "search", name: field, ariaLabel: title });
    input.onclick = (click) => click.stopPropagation(); // it is no click on the title
    input.onchange = () => this.#send("filter", { field, text: input.value });
    input.oninput = () => input.value || input.onchange();
    const both = Object.assign(document.createElement("div"), { className: "filtered", textContent: title });
    both.append(input);
    return both;
  }

  #showFilters() {
    for (const input of this.#element.querySelectorAll(".filtered input"))
      if (input !== document.activeElement) input.value = this.#value("filters")[input.name] ?? "";
  }

  // Wide enough for the title and for the texts of the first rows.
  #width({ title, date }, i) {
    const { fontSize, fontFamily } = getComputedStyle(this.#element);
    measure.font = `600 ${fontSize} ${fontFamily}`;
    const texts = this.#value("rows").slice(0, 50).map((row) => [row[i + 1]].flat()[0].split("\n")[0].slice(0, 40));
    if (date) texts.push("0000-00-00 00:00:00"); // also before a row has one
    return Math.ceil(Math.max(...[title, ...texts].map((text) => measure.measureText(text).width))) + 26;
  }

  #menu() {
    const entries = this.#value("columns").map(({ field, title, visible }) => ({
      label: escaped(`${visible ? "☑" : "☐"} ${title}`),
      action: () => this.#send("show", { field, visible: !visible }),
    }));
    const clear = { label: escaped(translate("Șterge filtrele")), action: () => this.#send("clearFilters") };
    return Object.keys(this.#value("filters")).length ? [clear, { separator: true }, ...entries] : entries;
  }
}
