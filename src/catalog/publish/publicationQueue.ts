import { withoutOtherWindows } from "../../core/runtime/otherWindows";

let last: Promise<unknown> = Promise.resolve();

/**
 * Whatever changes a public catalog waits for what was asked before, also in another window, so that the newest is what
 * buyers see in the end. Must not be called by work that has the turn.
 */
export function publishInTurn<Result>(publish: () => Promise<Result>): Promise<Result> {
  const turn = last.then(() => withoutOtherWindows("quorvi-catalog-publication", publish));
  last = turn.catch(() => {});
  return turn;
}
