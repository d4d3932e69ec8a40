/**
 * The screen that the page shows until the application is there. Plain markup, so that it needs no code to arrive; the
 * page's own style block gives it its look.
 */
const STARTUP_SHELL = `
<div class="quorvi-startup-shell quorvi-startup-shell--entering" role="status" aria-live="polite">
  <div class="quorvi-startup-shell__content">
    <span class="quorvi-startup-shell__logo"><img src="/pwa-icon-192-v10.png" alt="Quorvi" decoding="sync"></span>
    <span class="quorvi-startup-shell__brand">Quorvi</span>
    <span class="quorvi-startup-shell__label"></span>
    <span class="quorvi-startup-shell__track" aria-hidden="true"><span class="quorvi-startup-shell__progress"></span></span>
  </div>
</div>`;

/** Draws the screen, or gives the one that is there another label. */
export function paintStartupShell(label: string): void {
  const root = document.getElementById("root");
  if (!root) return;
  document.body.classList.add("quorvi-booting");
  if (!findInStartupShell("label")) root.innerHTML = STARTUP_SHELL;
  setStartupLabel(label);
}

/** True until the application has drawn its first frame over it. */
export function isStartupShellShown(): boolean {
  return document.querySelector("#root .quorvi-startup-shell--entering") !== null;
}

export function setStartupLabel(text: string): void {
  const label = findInStartupShell("label");
  if (label) label.textContent = text;
}

/** Says that the page can't be opened, with a button. False without a start-up screen. */
export function offerRetry(retry: () => void): boolean {
  setStartupLabel("No pudimos abrir este sitio.");
  findInStartupShell("track")?.setAttribute("hidden", "");
  const content = findInStartupShell("content");
  if (content && !findInStartupShell("retry")) content.append(createRetryButton(retry));
  return content !== null;
}

function createRetryButton(retry: () => void): HTMLButtonElement {
  const button = document.createElement("button");
  button.type = "button";
  button.className = "quorvi-startup-shell__retry";
  button.dataset.quorviPublicStartupRetry = "true";
  button.textContent = "Reintentar";
  button.addEventListener("click", () => {
    button.disabled = true;
    retry();
  });
  return button;
}

export function findInStartupShell(part: "content" | "label" | "track" | "retry"): HTMLElement | null {
  return document.querySelector(`#root .quorvi-startup-shell__${part}`);
}
