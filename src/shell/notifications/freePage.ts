import { isDialogOpen } from "../../ui/modal/openDialogs";

const LOOK_EVERY_MS = 900;

/** Not yet there while its code is on the way. */
const OPEN_PAGE = 'main[data-quorvi-active-tab] > :not([role="status"])';

/**
 * For what opens a window by itself: one at a time, and over a page that shows what it is about. Somebody may be charging by
 * now. Returns what ends the waiting.
 */
export function whenPageIsFree(open: () => void, isItsTurn = () => true): () => void {
  const look = () => {
    if (!isDialogOpen() && document.querySelector(OPEN_PAGE) && isItsTurn()) open();
    else timer = setTimeout(look, LOOK_EVERY_MS);
  };
  let timer = setTimeout(look, LOOK_EVERY_MS);
  return () => clearTimeout(timer);
}
