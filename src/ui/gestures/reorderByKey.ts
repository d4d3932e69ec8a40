import { findReorderItems, readItemId } from "./reorderMarkup";
import type { TouchReorderOptions } from "./touchReorderOptions";

/** Moves an item by one place with an arrow key, in a grid also by a row. True when the key was meant for it. */
export function reorderByKey(id: string, key: string, { listId, onMove }: TouchReorderOptions): boolean {
  const items = findReorderItems(listId);
  const step = findStep(items, key);
  if (!step) return false;
  const target = items[items.findIndex((item) => readItemId(item) === id) + step];
  if (!target) return true;
  const focused = document.activeElement;
  const announce = prepareAnnouncement(focused);
  onMove?.(id, readItemId(target));
  requestAnimationFrame(() => {
    const moved = findReorderItems(listId);
    const place = moved.findIndex((item) => readItemId(item) === id);
    // Only the visible rows of a long list are on the page, and each says which one it is.
    const { ariaPosInSet, ariaSetSize } = moved[place] ?? {};
    announce(`Posición ${ariaPosInSet ?? place + 1} de ${ariaSetSize ?? moved.length}`);
    focused?.scrollIntoView({ block: "nearest", inline: "nearest" });
  });
  return true;
}

function findStep(items: HTMLElement[], key: string): number {
  if (key === "ArrowLeft") return -1;
  if (key === "ArrowRight") return 1;
  if (key !== "ArrowUp" && key !== "ArrowDown") return 0;
  const tops = items.map((item) => item.getBoundingClientRect().top);
  const columns = tops.filter((top) => top === tops[0]).length;
  return key === "ArrowUp" ? -columns : columns;
}

/** A screen reader tells only what changes in an element that it knows already, and within the open window. */
function prepareAnnouncement(focused: Element | null): (text: string) => void {
  const place = focused?.closest("[role=dialog]") ?? document.body;
  const status = place.querySelector(":scope > [data-quorvi-reorder-status]") ?? document.createElement("div");
  status.setAttribute("data-quorvi-reorder-status", "true");
  status.setAttribute("role", "status");
  status.className = "sr-only";
  place.append(status);
  return (text) => {
    status.textContent = text;
  };
}
