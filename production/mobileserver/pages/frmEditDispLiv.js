// The line above each panel is dragged to change its height; the menu closes at any click but on its own title.
export default (page) => {
  for (const panel of page.root.querySelectorAll(".panou")) {
    const setHeight = (height) => (panel.style.height = height > 0 ? `${height}px` : "");
    const splitter = panel.querySelector("hr");
    page.on("", panel.id, setHeight);
    splitter.onpointerdown = ({ pointerId, clientY: from }) => {
      const height = panel.offsetHeight;
      splitter.setPointerCapture(pointerId);
      splitter.onpointermove = ({ clientY }) => setHeight(Math.max(1, height + from - clientY));
    };
    splitter.onlostpointercapture = () => {
      splitter.onpointermove = null;
      page.send("", panel.id, { value: panel.offsetHeight });
    };
  }
  page.root.addEventListener("click", ({ target }) => target.closest("summary") || (page.find("#ummDiverse").open = false));
};
