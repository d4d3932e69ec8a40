import { minimizeNativeAppIfAvailable } from "../../core/native/nativeApp";
import type { ConfirmRequest } from "../feedback/GlobalConfirmDialog";

/** A step back that has shown no effect after this time had nowhere to go. */
export const HISTORY_STEP_MS = 240;

/**
 * Asks before the application is left. Android then puts it in the background; a browser goes back to what its tab showed
 * before, over all the entries of this page. Their number isn't known, so they are stepped over one by one.
 */
export function createExitConfirmation(setConfirmDialog: (request: ConfirmRequest) => void) {
  let question: ConfirmRequest | undefined;
  let leaving: ReturnType<typeof setTimeout> | undefined;

  function ask(): void {
    const asked: ConfirmRequest = {
      title: "¿Desea cerrar Quorvi?",
      msg: "Quorvi permanecera abierto si eliges permanecer.",
      confirmText: "Cerrar Quorvi",
      cancelText: "Permanecer",
      async action() {
        if (question !== asked || (await minimizeNativeAppIfAvailable())) return;
        if (question === asked) stepOut();
      },
    };
    question = asked;
    setConfirmDialog(asked);
  }

  function stepOut(): void {
    clearTimeout(leaving);
    leaving = setTimeout(stopLeaving, HISTORY_STEP_MS);
    history.back();
  }

  function stopLeaving(): void {
    clearTimeout(leaving);
    leaving = undefined;
  }

  return {
    ask,
    isQuestion: (request: ConfirmRequest | null) => request !== null && request === question,
    /** Returns true while the person is leaving: then each step in the history is followed by the next one. */
    continueLeaving(): boolean {
      if (leaving === undefined) return false;
      stepOut();
      return true;
    },
    dispose() {
      question = undefined;
      stopLeaving();
    },
  };
}
