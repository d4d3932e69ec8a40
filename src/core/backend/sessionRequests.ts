/** What the SDK asks while it goes on with a session: who the person is, and their next pass. */
const SESSION_REQUEST = /\/v1\/accounts:lookup\b|\bsecuretoken\.googleapis\.com\/v1\/token\b/;

/**
 * The SDK signs people out if its service answers that it is overloaded or broken, and keeps their session only through a dead
 * line. Whoever opens the till at that moment, and has no password with Google at hand, couldn't sell: here both are the same.
 */
export function keepSessionThroughOutages(): void {
  const send = globalThis.fetch;
  globalThis.fetch = (input, init) => {
    const answer = send.call(globalThis, input, init);
    const address = input instanceof Request ? input.url : String(input);
    return SESSION_REQUEST.test(address) ? answer.then(refuseOutage) : answer;
  };
}

function refuseOutage(answer: Response): Response {
  if (answer.status === 429 || answer.status >= 500) throw new TypeError(`No answer but ${answer.status}`);
  return answer;
}
