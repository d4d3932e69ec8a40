import { getColorBrightness } from "../../core/rules/colours";
import type { ChatHost } from "./chatHost";

interface ChatTheme {
  primary: string;
  contrast: string;
}

const DARK_BELOW = 128;
/** In dark mode, a bubble with a darker colour than this can't be distinguished from the background. */
const LOST_BELOW = 40;

export function resolveChatTheme({
  themeColor,
  themeContrast,
}: Pick<ChatHost, "themeColor" | "themeContrast">): ChatTheme {
  const primary = themeColor || "#000000";
  return { primary, contrast: themeContrast || (isDarkHexColor(primary) ? "#ffffff" : "#000000") };
}

/** Returns the colours of the chat in dark mode. */
export function resolveNightTheme(theme: ChatTheme): ChatTheme {
  const isLost = isDarkHexColor(theme.primary) && getColorBrightness(theme.primary) < LOST_BELOW;
  return isLost ? { primary: "var(--app-chosen)", contrast: "var(--app-on-chosen)" } : theme;
}

/** Anything but a colour with six digits counts as light. */
const isDarkHexColor = (color: string): boolean =>
  /^#[\da-f]{6}$/i.test(color) && getColorBrightness(color) < DARK_BELOW;
