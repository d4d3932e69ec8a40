/** For what must be written before the page hides: it may never be shown again. Answers how to stop. */
export function onPageHide(write: () => void): () => void {
  const writeWhenHidden = () => document.visibilityState === "hidden" && write();
  document.addEventListener("visibilitychange", writeWhenHidden);
  window.addEventListener("pagehide", write);
  return () => {
    document.removeEventListener("visibilitychange", writeWhenHidden);
    window.removeEventListener("pagehide", write);
  };
}
