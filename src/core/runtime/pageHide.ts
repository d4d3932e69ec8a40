/** For what must be written before the page hides: it may never be shown again. Answers how to stop. */
export function onPageHide(write: () => void): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  const writeWhenHidden = () => document.visibilityState === "hidden" && write();
  document.addEventListener("visibilitychange", writeWhenHidden, { signal });
  window.addEventListener("pagehide", write, { signal });
  return () => listening.abort();
}
