/** What the SDK asks while it goes on with a session: who the person is, and their next pass. */
const SESSION_REQUEST = /\/v1\/accounts:lookup\b|\bsecuretoken\.googleapis\.com\/v1\/token\b/;
const LOOKUP = /\/v1\/accounts:lookup\b/;

/** How the service refuses a pass that is over. Of somebody who is gone it says something else. */
const PASS_OVER = /TOKEN_EXPIRED|INVALID_ID_TOKEN/;
let isPassOver = false;

/**
 * The SDK signs people out if its service answers that it is overloaded or broken, and keeps their session only through a dead
 * line. Whoever opens the till at that moment, and has no password with Google at hand, couldn't sell: here both are the same.
 *
 * So is a pass that is over. After somebody has changed the clock, the SDK shows it as if it were good, and doesn't ask for
 * the next one.
 */
export function keepSessionThroughOutages(): void {
  const send = globalThis.fetch;
  globalThis.fetch = (input, init) => {
    const answer = send.call(globalThis, input, init);
    const address = input instanceof Request ? input.url : String(input);
    if (!SESSION_REQUEST.test(address)) return answer;
    return answer.then(LOOKUP.test(address) ? refuseOldPass : refuseOutage);
  };
}

/** Whether the service has refused the session's pass since this was asked last. The next pass shows if the session goes on. */
export function takeRefusedPass(): boolean {
  const wasOver = isPassOver;
  isPassOver = false;
  return wasOver;
}

async function refuseOldPass(answer: Response): Promise<Response> {
  isPassOver = answer.status === 400 && PASS_OVER.test(await answer.clone().text());
  if (isPassOver) throw new TypeError("The pass is over");
  return refuseOutage(answer);
}

function refuseOutage(answer: Response): Response {
  if (answer.status === 429 || answer.status >= 500) throw new TypeError(`No answer but ${answer.status}`);
  return answer;
}
