const SCALE_ENTRY = /^\s*(minimum-scale|maximum-scale|user-scalable)\s*=/i;
const FIXED_SCALE = ["minimum-scale=1", "maximum-scale=1", "user-scalable=no"];

/**
 * Keeps the page from being zoomed, so that two fingers on a photo enlarge only the photo. The keys of a computer still
 * zoom, for whoever needs larger letters. Returns the function that ends the lock.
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

  return () => {
    listening.abort();
    meta.content = content;
    for (const [place, { style }] of elements.entries()) style.touchAction = touchActions[place] ?? "";
  };
}
