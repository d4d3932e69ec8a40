import { toFields } from "../rules/cloudValues";
import { firstText } from "../rules/text";

const askedIds = new Set<string>();

/** What a request calls that which it asks for. Under it the cloud tells the other devices. */
export function getRequestId(request: unknown): string {
  const { actionId, idempotencyKey, requestId } = toFields(request);
  return firstText(actionId, idempotencyKey, requestId);
}

export const noteOwnRequest = (request: object): void => void askedIds.add(getRequestId(request));

/** Whether this page has asked for it, now or for somebody who did it without a network. */
export const isOwnRequest = (id: string): boolean => id !== "" && askedIds.has(id);
