import { isDialogOpen } from "../../ui/modal/openDialogs";

const LOOK_EVERY_MS = 900;

/** The open page's content. It doesn't exist while the page's code is loaded. */
const OPEN_PAGE = 'main[data-quorvi-active-tab] > :not([role="status"])';

/**
 * Waits for a good moment to open a window unasked: one at a time, and over a page that shows its content, since
 * somebody may be charging. Returns what ends the waiting.
 */
export function whenPageIsFree(open: () => void, isItsTurn = () => true): () => void {
  const look = () => {
    if (!isDialogOpen() && document.querySelector(OPEN_PAGE) && isItsTurn()) open();
    else timer = setTimeout(look, LOOK_EVERY_MS);
  };
  let timer = setTimeout(look, LOOK_EVERY_MS);
  return () => clearTimeout(timer);
}
