/** Fails with "Clipboard unavailable" when the browser copies nothing. */
export async function writeClipboardText(text: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
  } catch {
    // Pages opened over plain HTTP in the local network have no clipboard, but the old command works.
    if (!copyWithCommand(text)) throw new Error("Clipboard unavailable");
  }
}

/** The focus goes where it was: a person may be typing. */
function copyWithCommand(text: string): boolean {
  if (typeof document === "undefined") return false;
  const before = document.activeElement;
  const area = document.createElement("textarea");
  area.value = text;
  area.readOnly = true;
  area.style.cssText = "position:fixed;top:0;left:-9999px;opacity:0";
  document.body.append(area);
  try {
    area.focus({ preventScroll: true });
    area.select();
    return document.execCommand("copy");
  } catch {
    return false;
  } finally {
    area.remove();
    if (before instanceof HTMLElement) before.focus({ preventScroll: true });
  }
}
