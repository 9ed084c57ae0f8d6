// Whatever is read here is a login code, so none of it is shown.
import { porneste } from "/app/cititor.js";

export default (page) => porneste(page, { arata: (cod) => "*".repeat(cod.length) });
