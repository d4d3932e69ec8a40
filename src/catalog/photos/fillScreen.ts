/**
 * Switches to full screen, so that a photo also gets the space of the browser's bars. Some browsers can't, and others
 * only allow it during a click.
 */
export function fillScreen(): void {
  if (!document.fullscreenElement) void document.documentElement.requestFullscreen?.().catch(() => {});
}
