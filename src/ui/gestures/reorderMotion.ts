import { canAnimate } from "./animationSupport";
import type { PressPoint } from "./longPressInput";

const GLIDE = { id: "quorvi-reorder", duration: 170, easing: "cubic-bezier(0.2, 0.8, 0.2, 1)" };
const MIN_GLIDE_PX = 0.5;

/** Notes where the items are. Call the answer once they are elsewhere: they glide there instead of jumping. */
export function notePlaces(items: HTMLElement[]): () => void {
  const places = items.filter(canAnimate).map((item) => ({ item, before: item.getBoundingClientRect() }));
  return () => {
    for (const { item } of places) stopGliding(item);
    const moves = places.map(({ item, before }) => {
      const after = item.getBoundingClientRect();
      return { item, x: before.left - after.left, y: before.top - after.top };
    });
    for (const { item, x, y } of moves) {
      if (Math.max(Math.abs(x), Math.abs(y)) < MIN_GLIDE_PX) continue;
      item.animate([{ translate: `${x}px ${y}px` }, { translate: "0 0" }], GLIDE);
    }
  };
}

function stopGliding(item: HTMLElement): void {
  for (const animation of item.getAnimations()) {
    if (animation.id === GLIDE.id) animation.cancel();
  }
}

export interface ReorderPreview {
  follow(point: PressPoint): void;
  remove(): void;
}

const SCALE = 1.035;
/** Elements that define the store's colours and the dark mode. */
const COLOURED_ROOTS = "[data-quorvi-modal-backdrop], [data-quorvi-overlay-portal], .quorvi-app-shell";

/** A copy of the item that floats above the page, under the finger. */
export function createReorderPreview(item: HTMLElement, origin: PressPoint): ReorderPreview {
  const { left, top, width, height } = item.getBoundingClientRect();
  const copy = item.cloneNode(true) as HTMLElement;
  for (const name of ["data-quorvi-reorder-list", "data-quorvi-reorder-item"]) copy.removeAttribute(name);
  // An id stands once in a page, and of the radio buttons of one name only one is chosen.
  for (const element of [copy, ...copy.querySelectorAll("[id], [name]")]) {
    element.removeAttribute("id");
    element.removeAttribute("name");
  }
  copy.setAttribute("data-quorvi-reorder-overlay", "true");
  copy.setAttribute("aria-hidden", "true");
  copy.inert = true;
  const { color, font } = getComputedStyle(item);
  const box = { left: `${left}px`, top: `${top}px`, width: `${width}px`, height: `${height}px` };
  Object.assign(copy.style, { color, font, ...box });
  const follow = ({ x, y }: PressPoint) => {
    copy.style.transform = `translate3d(${x - origin.x}px, ${y - origin.y}px, 0) scale(${SCALE})`;
  };
  follow(origin);
  (item.closest(COLOURED_ROOTS) ?? document.body).append(copy);
  item.setAttribute("data-quorvi-reorder-source", "true");
  return {
    follow,
    remove() {
      copy.remove();
      item.removeAttribute("data-quorvi-reorder-source");
    },
  };
}
