/** Stops a sale for a reason that its seller can act on: screens show the text as it stands. */
export function createInventorySyncError(message: string, details: object = {}, cause?: unknown): Error {
  return Object.assign(new Error(message, { cause }), { quorviInventorySyncMessage: message, ...details });
}
