import { getColorBrightness } from "../../core/rules/colours";
import type { ChatHost } from "./chatHost";

interface ChatTheme {
  primary: string;
  contrast: string;
}

const DARK_BELOW = 128;
/** By night a bubble of such a colour couldn't be told from the page. */
const LOST_BELOW = 40;

export function resolveChatTheme({
  themeColor,
  themeContrast,
}: Pick<ChatHost, "themeColor" | "themeContrast">): ChatTheme {
  const primary = themeColor || "#000000";
  return { primary, contrast: themeContrast || (isDarkHexColor(primary) ? "#ffffff" : "#000000") };
}

/** Of the chat by night. */
export function resolveNightTheme(theme: ChatTheme): ChatTheme {
  const isLost = isDarkHexColor(theme.primary) && getColorBrightness(theme.primary) < LOST_BELOW;
  return isLost ? { primary: "var(--app-chosen)", contrast: "var(--app-on-chosen)" } : theme;
}

/** Anything but six digits counts as light. */
const isDarkHexColor = (color: string): boolean =>
  /^#[\da-f]{6}$/i.test(color) && getColorBrightness(color) < DARK_BELOW;
