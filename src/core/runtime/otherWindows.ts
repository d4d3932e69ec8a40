/**
 * All windows of a device share what it holds, and two of them can begin the same work: the second waits for the first.
 * Browsers offer locks to secure addresses only, which any shop's is.
 */
export function withoutOtherWindows<Result>(workName: string, work: () => Promise<Result>): Promise<Result> {
  return "locks" in navigator ? navigator.locks.request(workName, work) : work();
}
