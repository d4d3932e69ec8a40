import { isDeviceOnline } from "../../../core/native/deviceNetwork";
import { isUnansweredError, UNANSWERED_SALE_MESSAGE } from "./saleErrorMessages";

/**
 * Repeats a request without an answer. Use it for what the cloud does only once, however often it is asked: the work
 * may be done, so reporting a failure would be wrong, and asking again gives the answer.
 */
export async function repeatUnanswered<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  const isSent = isDeviceOnline();
  try {
    return await ask();
  } catch (error) {
    if (!isSent || !isUnansweredError(error)) throw error;
  }
  try {
    return await ask();
  } catch (error) {
    throw isUnansweredError(error) ? new Error(UNANSWERED_SALE_MESSAGE) : error;
  }
}
