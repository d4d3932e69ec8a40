import { recordSlowMeasure } from "../diagnostics/slowOperations";

/** How long the start-up screen goes on after the first frame, so that the change is soft. */
const BOOTING_CLASS_MS = 420;

/** Marks a step on the page's timeline. */
export function markBootPhase(name: string): string {
  if (!name) return "";
  try {
    performance.mark(`quorvi:${name}`);
  } catch {
    // The boot goes on without its mark.
  }
  return name;
}

/** The first page has been handed to its renderer: the boot is over. */
export function markRenderDispatched(): void {
  markBootPhase("main-render-dispatched");
  recordSlowMeasure("main-render-bootstrap", "main-start", "main-render-dispatched", { module: "main" });
  requestAnimationFrame(() => {
    document.body.classList.add("quorvi-app-mounted");
    setTimeout(() => document.body.classList.remove("quorvi-booting"), BOOTING_CLASS_MS);
  });
}
