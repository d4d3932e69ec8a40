import { setDocumentTitle } from "../core/runtime/documentTitle";

/**
 * Undoes what a public page has changed in the document. These pages are plain markup, rendered into the root without
 * the application.
 */
export type Unbind = () => void;

interface PageFace {
  /** The mark on the document element while the page is shown. */
  marker: "landing" | "privacy" | "beta";
  themeColor: string;
  /** The title of the document. An empty one keeps the current title. */
  title: string;
}

/**
 * Replaces the content of the root by the page, and scrolls to the part that the address names. The browser can't do
 * that itself, because the page wasn't there when it looked.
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

/** Applies the page's title, colour and mark to the document, and returns a function that restores the earlier ones. */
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

/**
 * Sets the content of a `meta` element, and returns a function that restores it. Does nothing when the document has no
 * such element.
 */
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

/** Changes the year in a text such as "© 2025 Quorvi." to the current one. */
export function updateCopyrightYear(line: Element | null): void {
  if (line?.textContent) {
    line.textContent = line.textContent.replace(/© \d{4} Quorvi\./, `© ${new Date().getFullYear()} Quorvi.`);
  }
}

/** Keeps the active binding of a page for each root. Binding the page again ends the earlier binding first. */
export function createBindings() {
  const active = new WeakMap<HTMLElement, Unbind>();
  return {
    end: (root: HTMLElement) => active.get(root)?.(),
    /** Registers `release`, and returns a function that runs it only once. */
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
