const SCALE_ENTRY = /^\s*(minimum-scale|maximum-scale|user-scalable)\s*=/i;
const FIXED_SCALE = ["minimum-scale=1", "maximum-scale=1", "user-scalable=no"];
const ZOOM_KEYS = ["+", "-", "=", "0"];

/**
 * Keeps the page from being zoomed, so that two fingers on a photo enlarge only the photo. Returns the function that
 * allows zooming again.
 */
export function lockCatalogViewportZoom(): () => void {
  const meta = document.querySelector<HTMLMetaElement>('meta[name="viewport"]');
  if (!meta) return () => {};
  const { content } = meta;
  const kept = content.split(",").filter((entry) => entry.trim() && !SCALE_ENTRY.test(entry));
  meta.content = [...kept.map((entry) => entry.trim()), ...FIXED_SCALE].join(", ");

  const elements = [document.documentElement, document.body];
  const touchActions = elements.map(({ style }) => style.touchAction);
  for (const { style } of elements) style.touchAction = "pan-x pan-y";

  const listening = new AbortController();
  const { signal } = listening;
  const cancel = (event: Event) => event.preventDefault();
  for (const type of ["gesturestart", "gesturechange", "gestureend"]) {
    document.addEventListener(type, cancel, { signal, passive: false });
  }
  const cancelZoom = (event: WheelEvent) => event.ctrlKey && event.preventDefault();
  document.addEventListener("wheel", cancelZoom, { signal, passive: false });
  const cancelKey = (event: KeyboardEvent) =>
    (event.ctrlKey || event.metaKey) && ZOOM_KEYS.includes(event.key) && event.preventDefault();
  document.addEventListener("keydown", cancelKey, { signal, capture: true });

  return () => {
    listening.abort();
    meta.content = content;
    for (const [place, { style }] of elements.entries()) style.touchAction = touchActions[place] ?? "";
  };
}
