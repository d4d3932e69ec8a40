import { setNativeModalStatusBarTransparent, setNativeModalSystemBarsSolid } from "../../core/native/systemBars";

/**
 * What open modals do to the page around them. Any number can be open at once: each thing is counted, and the last one
 * to close puts it back. Every function returns the one that ends its effect.
 */
type Release = () => void;

function once(release: Release): Release {
  let isOver = false;
  return () => {
    if (isOver) return;
    isOver = true;
    release();
  };
}

type ScrollPlace = Pick<Window, "scrollX" | "scrollY">;

let scrollLocks = 0;
let restorePage: Release = () => {};

/** Takes where the page was scrolled to before the modal was drawn: asking now would have it laid out twice. */
export function lockBodyScroll(place: ScrollPlace): Release {
  if (scrollLocks++ === 0) restorePage = rememberPage(place);
  // The root's overflow stays: otherwise the body would scroll by itself, and a header that sticks to the window would
  // leave it.
  Object.assign(document.body.style, { overflow: "hidden", overscrollBehavior: "contain" });
  document.documentElement.style.overscrollBehavior = "none";
  return once(() => {
    if (--scrollLocks === 0) restorePage();
  });
}

/** Keeps the page's state, including how far it was scrolled. */
function rememberPage({ scrollX, scrollY }: ScrollPlace): Release {
  const elements = [document.body, document.documentElement];
  const styles = elements.map(({ style: { overflow, overscrollBehavior } }) => ({ overflow, overscrollBehavior }));
  return () => {
    for (const [index, { style }] of elements.entries()) Object.assign(style, styles[index]);
    if (window.scrollX !== scrollX || window.scrollY !== scrollY) window.scrollTo(scrollX, scrollY);
  };
}

const openCounts = { "quorvi-modal-open": 0, "quorvi-modal-fullscreen-open": 0 };

/** Marks the page, for the styles that hide the bottom bar, and fits the phone's own bars to the modal. */
export function activateVisualState({ fullscreen = false } = {}): Release {
  const releases = [countOpen("quorvi-modal-open")];
  if (fullscreen) releases.push(countOpen("quorvi-modal-fullscreen-open"));
  const setBars = fullscreen ? setNativeModalSystemBarsSolid : setNativeModalStatusBarTransparent;
  setBars(true).catch(() => {});
  return once(() => {
    for (const release of releases) release();
    setBars(false).catch(() => {});
  });
}

function countOpen(name: keyof typeof openCounts): Release {
  const mark = () => {
    for (const element of [document.documentElement, document.body]) {
      element.classList.toggle(name, openCounts[name] > 0);
    }
  };
  openCounts[name]++;
  mark();
  return () => {
    openCounts[name]--;
    mark();
  };
}
