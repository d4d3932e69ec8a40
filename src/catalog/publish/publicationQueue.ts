import { withoutOtherWindows } from "../../core/runtime/otherWindows";

let last: Promise<unknown> = Promise.resolve();

/**
 * Runs changes to public catalogs one after the other, also across windows, so that buyers finally see the newest one.
 * Must not be called from within such a change, which would wait for itself.
 */
export function publishInTurn<Result>(publish: () => Promise<Result>): Promise<Result> {
  const turn = last.then(() => withoutOtherWindows("quorvi-catalog-publication", publish));
  last = turn.catch(() => {});
  return turn;
}
