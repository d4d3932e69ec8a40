/**
 * The page's start-up script is a program of its own, there long before the application. What it has asked the cloud for
 * by then, the application finds here.
 */
declare global {
  interface Window {
    __quorviBegunRequests?: Map<string, Promise<unknown>>;
  }
}

export function keepBegunRequest(name: string, answer: Promise<unknown>): void {
  // Whoever takes the answer learns of its failure.
  answer.catch(() => {});
  window.__quorviBegunRequests ??= new Map();
  window.__quorviBegunRequests.set(name, answer);
}

/** Gives the answer once: whoever asks again wants to know the present state. */
export function takeBegunRequest<Answer>(name: string): Promise<Answer> | undefined {
  const requests = globalThis.window?.__quorviBegunRequests;
  const answer = requests?.get(name);
  requests?.delete(name);
  return answer as Promise<Answer> | undefined;
}
