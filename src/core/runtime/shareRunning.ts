/** One run at a time for each key, such as a store's id: who asks meanwhile gets the outcome of the one that runs. */
export function shareRunning<Result, Rest extends unknown[] = []>(
  run: (key: string, ...rest: Rest) => Promise<Result>,
): (key: string, ...rest: Rest) => Promise<Result> {
  const running = new Map<string, Promise<Result>>();
  return (key, ...rest) => {
    const current = running.get(key) ?? run(key, ...rest).finally(() => running.delete(key));
    running.set(key, current);
    return current;
  };
}
