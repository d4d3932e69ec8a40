/**
 * Runs work that another window of the device may also begin: the second one waits for the first. Browsers offer such
 * locks on secure addresses only, which every shop's is.
 */
export function withoutOtherWindows<Result>(workName: string, work: () => Promise<Result>): Promise<Result> {
  return "locks" in navigator ? navigator.locks.request(workName, work) : work();
}
