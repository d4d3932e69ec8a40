/**
 * Writes something before the page is hidden, since it may never be shown again. Returns a function that stops this.
 */
export function onPageHide(write: () => void): () => void {
  const writeWhenHidden = () => document.visibilityState === "hidden" && write();
  document.addEventListener("visibilitychange", writeWhenHidden);
  window.addEventListener("pagehide", write);
  return () => {
    document.removeEventListener("visibilitychange", writeWhenHidden);
    window.removeEventListener("pagehide", write);
  };
}
