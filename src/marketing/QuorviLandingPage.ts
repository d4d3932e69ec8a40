/*
 * Shows the marketing home page in a root element and returns what undoes its activation. Mounting
 * loads and renders the markup only when the root lacks it, then binds; a caller with markup in
 * place can bind directly. Bindings are kept per root, and an earlier one is ended before new
 * state is read.
 */
import "./publicPages.css";
import "./landing.css";
import "./landing/reveal.css";
import { bindMobileMenu } from "./mobileMenu";
import { LANDING_SEO_DESCRIPTION, LANDING_SEO_TITLE } from "./quorviLandingSeo";
import { revealOnScroll } from "./revealOnScroll";
import {
  createBindings,
  createFragment,
  renderPage,
  setMeta,
  showPageFace,
  type Unbind,
  updateCopyrightYear,
} from "./staticPage";

/** The background colour of the marketing home page. */
const GROUND = "#07090d";

const bindings = createBindings();

/** Renders the page, unless the root already contains it, and activates it. */
export async function mountQuorviLandingPage(root: HTMLElement): Promise<Unbind> {
  if (!findPage(root)) {
    const [{ default: template }, { renderLandingMarkup }] = await Promise.all([
      import("./landing"),
      import("./landingMarkup"),
    ]);
    const markup = renderLandingMarkup(template, { year: new Date().getFullYear() });
    renderPage(root, createFragment(root, markup));
  }
  return bindLandingPage(root, { title: LANDING_SEO_TITLE, description: LANDING_SEO_DESCRIPTION });
}

export function bindLandingPage(
  root: HTMLElement,
  { title = "", description }: { title?: string; description?: string } = {},
): Unbind {
  const main = findPage(root);
  if (!main) throw new TypeError("Landing view unavailable");
  bindings.end(root);

  const document = root.ownerDocument;
  const { style } = document.documentElement;
  const earlierGround = style.getPropertyValue("--quorvi-boot-bg");
  // The calls in this list take effect at once, in order; what is stored are their undo functions,
  // which later run in the same order.
  const releases = [
    bindMobileMenu(main),
    revealOnScroll(main),
    showPageFace(document, { marker: "landing", themeColor: GROUND, title }),
    setMeta(document, "description", description),
    () => {
      // An empty string means the property had no inline value, so it is removed and stylesheets
      // can apply again.
      if (earlierGround) style.setProperty("--quorvi-boot-bg", earlierGround);
      else style.removeProperty("--quorvi-boot-bg");
    },
  ];
  style.setProperty("--quorvi-boot-bg", GROUND);
  updateCopyrightYear(main.querySelector(".quorvi-footer > small"));
  return bindings.begin(root, () => {
    for (const release of releases) release();
  });
}

function findPage(root: HTMLElement): HTMLElement | null {
  return root.querySelector<HTMLElement>("main.quorvi-landing");
}
