import { isRetryableNetworkError } from "../offline/restaurantErrors";
import { createActionId } from "./ownActions";

/**
 * Sends what moves money under a key of its own. While the cloud hasn't answered, the same content keeps its key: whoever presses
 * again asks for the same payment, and not for a second one.
 */
export function createKeyedRequests() {
  const unanswered = new Map<string, string>();
  return async function sendKeyed<Answer>(
    prefix: string,
    content: object,
    send: (key: string) => Promise<Answer>,
  ): Promise<Answer> {
    const asked = `${prefix} ${JSON.stringify(content)}`;
    const key = unanswered.get(asked) ?? createActionId(prefix);
    unanswered.set(asked, key);
    try {
      const answer = await send(key);
      unanswered.delete(asked);
      return answer;
    } catch (error) {
      if (!isRetryableNetworkError(error)) unanswered.delete(asked);
      throw error;
    }
  };
}

/** The text for somebody whose request got no answer. */
export const describeLostAnswer = (list: string): string =>
  `No llegó la respuesta. Confirma de nuevo lo mismo o actualiza ${list}: si ya quedó registrado, no se repite.`;
