type Sheet = HTMLStyleElement | HTMLLinkElement;

const SHEETS = "style, link[rel~='stylesheet']";

/**
 * Copies the styles of one document into another, in the same order, and keeps them up to date: they change during
 * development, and screens that open bring their own. Resolves when the first ones are loaded. `signal` ends the
 * updates.
 */
export async function mirrorStyles(source: Document, target: Document, signal: AbortSignal): Promise<void> {
  const copies = new Map<Sheet, Sheet>();
  const update = () => {
    const sheets = [...source.head.querySelectorAll<Sheet>(SHEETS)];
    for (const [sheet, copy] of copies) {
      if (sheets.includes(sheet)) continue;
      copy.remove();
      copies.delete(sheet);
    }
    let next: Sheet | null = null;
    for (const sheet of sheets.reverse()) {
      next = copies.get(sheet) ?? target.head.insertBefore(copySheet(sheet, target), next);
      copies.set(sheet, next);
      if (next.textContent !== sheet.textContent) next.textContent = sheet.textContent;
    }
  };
  update();
  const observer = new MutationObserver(update);
  observer.observe(source.head, { childList: true, subtree: true, characterData: true });
  signal.addEventListener("abort", () => observer.disconnect());
  await Promise.all([...copies.values()].map(waitForSheet));
}

function copySheet(sheet: Sheet, target: Document): Sheet {
  const copy = target.importNode(sheet, true);
  // The address is made absolute, since the other document may have a different one.
  if ("href" in sheet) copy.setAttribute("href", sheet.href);
  return copy;
}

/** Waits for a stylesheet. If it can't be loaded, the page is shown without it. */
const waitForSheet = (copy: Sheet) =>
  "href" in copy && !copy.sheet
    ? new Promise<unknown>((resolve) => {
        copy.addEventListener("load", resolve, { once: true });
        copy.addEventListener("error", resolve, { once: true });
      })
    : undefined;
