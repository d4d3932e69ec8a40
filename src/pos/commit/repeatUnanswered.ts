import { isDeviceOnline } from "../../core/native/deviceNetwork";
import { isUnansweredError, UNANSWERED_SALE_MESSAGE } from "./saleErrorMessages";

/**
 * For what the cloud does once, however often it is asked. Where the answer got lost the work may be done: to say that it
 * failed would be wrong, and asking again tells.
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
