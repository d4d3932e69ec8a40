/**
 * The number of days after which messages are deleted, unless somebody has saved or pinned them. Support can preserve a
 * whole conversation.
 */
export const INTERNAL_CHAT_DAYS = 15;
export const SUPPORT_CHAT_DAYS = 30;

export const DAY_MS = 86_400_000;
