/*
 * Puts the beta invitation into a root element, or adopts the copy already there, and makes it the
 * active page. Mounting renders if needed and then binds; binding sets the page face and footer
 * year, and hands a cleanup to the shared bindings, which are keyed by root.
 */
import "./publicPages.css";
import "./beta.css";
import beta from "./beta";
import {
  createBindings,
  createFragment,
  renderPage,
  showPageFace,
  type Unbind,
  updateCopyrightYear,
} from "./staticPage";

/** The bindings of the page that invites people to test the Android application. */
const bindings = createBindings();

export function mountQuorviBetaPage(root: HTMLElement): Unbind {
  if (!findPage(root)) {
    const markup = beta.replace("{{QUORVI_BETA_YEAR}}", String(new Date().getFullYear()));
    renderPage(root, createFragment(root, markup));
  }
  return bindBetaPage(root);
}

export function bindBetaPage(root: HTMLElement): Unbind {
  if (!root?.ownerDocument) throw new TypeError("Beta root unavailable");
  const main = findPage(root);
  if (!main) throw new TypeError("Beta view unavailable");
  // This comes before the footer text and page face are read, so the values kept for restoring are
  // those left after the earlier binding ended.
  bindings.end(root);

  const footerLine = main.querySelector(".quorvi-beta-footer > small");
  const earlierLine = footerLine?.textContent ?? "";
  const restoreFace = showPageFace(root.ownerDocument, {
    marker: "beta",
    themeColor: "#05070a",
    title: "Programa Beta | Quorvi",
  });
  updateCopyrightYear(footerLine);
  return bindings.begin(root, () => {
    restoreFace();
    if (footerLine) footerLine.textContent = earlierLine;
  });
}

function findPage(root: HTMLElement): Element | null {
  return root.querySelector("main.quorvi-beta");
}
