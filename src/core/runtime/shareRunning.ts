/**
 * Runs the work once at a time for each key, such as a store's id. Whoever asks meanwhile gets the outcome of the
 * running one.
 */
export function shareRunning<Result, Rest extends unknown[] = []>(
  run: (key: string, ...rest: Rest) => Promise<Result>,
) {
  const running = new Map<string, Promise<Result>>();
  const share = (key: string, ...rest: Rest): Promise<Result> => {
    const known = running.get(key);
    if (known) return known;
    const current = run(key, ...rest).finally(() => {
      if (running.get(key) === current) running.delete(key);
    });
    running.set(key, current);
    return current;
  };
  /** Lets the next caller start afresh instead of waiting for a run that hangs. */
  return Object.assign(share, { forget: (key: string) => void running.delete(key) });
}
