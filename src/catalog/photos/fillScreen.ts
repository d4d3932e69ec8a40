/** A photo then has the bars' room too. Some browsers can't, and others only do it for a click. */
export function fillScreen(): void {
  if (!document.fullscreenElement) void document.documentElement.requestFullscreen?.().catch(() => {});
}
