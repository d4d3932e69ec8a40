/** How long messages stay, unless somebody saves or pins them. Support can keep a whole conversation. */
export const INTERNAL_CHAT_DAYS = 15;
export const SUPPORT_CHAT_DAYS = 30;

export const DAY_MS = 86_400_000;
