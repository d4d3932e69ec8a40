import { toFields } from "../rules/cloudValues";
import { firstText } from "../rules/text";

const askedIds = new Set<string>();

/** The id of what a request asks for. The cloud tells the other devices about it under this id. */
export function getRequestId(request: unknown): string {
  const { actionId, idempotencyKey, requestId } = toFields(request);
  return firstText(actionId, idempotencyKey, requestId);
}

export const noteOwnRequest = (request: object): void => void askedIds.add(getRequestId(request));

/** Whether this page has asked for it, now or for somebody who did it without a network. */
export const isOwnRequest = (id: string): boolean => id !== "" && askedIds.has(id);
