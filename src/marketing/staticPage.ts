import { setDocumentTitle } from "../core/runtime/documentTitle";

/**
 * What the public pages share: they are text put into the page's root, without the application, and each leaves the
 * document as it found it when it is unbound.
 */
export type Unbind = () => void;

interface PageFace {
  /** Marks the document element while the page shows. */
  marker: "landing" | "privacy" | "beta";
  themeColor: string;
  /** An empty title keeps the document's. */
  title: string;
}

/**
 * Puts the page into the root, in place of all that was there, and goes to the part that the address names: the browser
 * looked for it before the page was there.
 */
export function renderPage(root: HTMLElement, page: DocumentFragment): void {
  root.replaceChildren(page);
  const { hash } = root.ownerDocument.location;
  if (hash) root.ownerDocument.getElementById(hash.slice(1))?.scrollIntoView({ behavior: "instant" });
}

export function createFragment(root: HTMLElement, markup: string): DocumentFragment {
  const template = root.ownerDocument.createElement("template");
  template.innerHTML = markup;
  return template.content.cloneNode(true) as DocumentFragment;
}

/** Gives the document the page's face, and returns the function that gives back its own. */
export function showPageFace(document: Document, { marker, themeColor, title }: PageFace): () => void {
  const { dataset } = document.documentElement;
  const earlier = { title: document.title, marker: dataset.quorviPublicPage };
  const restoreThemeColor = setMeta(document, "theme-color", themeColor);
  setDocumentTitle(title);
  dataset.quorviPublicPage = marker;
  return () => {
    document.title = earlier.title;
    if (earlier.marker === undefined) delete dataset.quorviPublicPage;
    else dataset.quorviPublicPage = earlier.marker;
    restoreThemeColor();
  };
}

/** A document without this element stays without it. */
export function setMeta(document: Document, name: string, content: string | undefined): () => void {
  const meta = document.querySelector(`meta[name="${name}"]`);
  if (!meta || content === undefined) return () => {};
  const earlier = meta.getAttribute("content");
  meta.setAttribute("content", content);
  return () => {
    if (earlier === null) meta.removeAttribute("content");
    else meta.setAttribute("content", earlier);
  };
}

/** "© 2025 Quorvi." becomes this year's. */
export function updateCopyrightYear(line: Element | null): void {
  if (line?.textContent) {
    line.textContent = line.textContent.replace(/© \d{4} Quorvi\./, `© ${new Date().getFullYear()} Quorvi.`);
  }
}

/** The active binding of a page on each root: binding it again ends the earlier one first. */
export function createBindings() {
  const active = new WeakMap<HTMLElement, Unbind>();
  return {
    end: (root: HTMLElement) => active.get(root)?.(),
    /** Keeps the steps of an unbinding and runs them once. */
    begin(root: HTMLElement, release: () => void): Unbind {
      let isOver = false;
      const unbind = () => {
        if (isOver) return;
        isOver = true;
        release();
        active.delete(root);
      };
      active.set(root, unbind);
      return unbind;
    },
  };
}
