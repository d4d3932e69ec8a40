let last: Promise<unknown> = Promise.resolve();

/**
 * Whatever changes a public catalog waits for what was asked before, so that the newest is what buyers see in the end. Must
 * not be called by work that has the turn.
 */
export function publishInTurn<Result>(publish: () => Promise<Result>): Promise<Result> {
  const turn = last.then(publish);
  last = turn.catch(() => {});
  return turn;
}
