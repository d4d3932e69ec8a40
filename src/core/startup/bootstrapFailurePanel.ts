import { copyDiagnosticReport } from "../diagnostics/diagnosticReport";
import { reportClientError } from "./clientErrors";
import { reloadQuorvi } from "./recoveryActions";
import { RECOVERY_STYLE } from "./recoveryStyle";
import {
  COPIED_LABEL_MS,
  COPY_LABELS,
  type CopyState,
  HOME_LABEL,
  RECOVERY_EXPLANATION,
  RECOVERY_TITLE,
  REFRESH_LABEL,
  RELOAD_LABEL,
  RELOADING_LABEL,
} from "./recoveryTexts";

/**
 * The recovery screen for when the application couldn't even start: drawn without React, whose code may be just what is
 * missing.
 */
interface FailurePanelOptions {
  error: unknown;
  recoveryPath?: string;
  showHomeAction?: boolean;
  /** Empties the caches and keeps the shop's data. */
  onClearLocalData?: () => unknown;
}

const MARKUP = `
  <style>${RECOVERY_STYLE}</style>
  <section class="quorvi-recovery__card">
    <h1>${RECOVERY_TITLE}</h1>
    <p>${RECOVERY_EXPLANATION}</p>
    <div class="quorvi-recovery__actions">
      <button type="button" class="quorvi-recovery__primary" data-recovery-reload>${RELOAD_LABEL}</button>
      <p role="status" data-recovery-status hidden></p>
      <button type="button" data-recovery-home>${HOME_LABEL}</button>
      <button type="button" class="quorvi-recovery__warn" data-recovery-copy aria-live="polite" aria-busy="false">${COPY_LABELS.idle}</button>
      <button type="button" class="quorvi-recovery__bad" data-recovery-clear>${REFRESH_LABEL}</button>
    </div>
  </section>`;

const panels = new WeakMap<Element, () => void>();

/** Returns the function that takes the panel away again. */
export function renderBootstrapFailure(
  root: Element,
  { error, recoveryPath = "/", showHomeAction = true, onClearLocalData }: FailurePanelOptions,
): () => void {
  panels.get(root)?.();
  const panel = document.createElement("div");
  panel.className = "quorvi-bootstrap-failure quorvi-recovery";
  panel.innerHTML = MARKUP;
  root.replaceChildren(panel);
  reportClientError(error, { source: "native-bootstrap-failure", module: "render", severity: "critical" });

  const find = (name: string) => panel.querySelector<HTMLButtonElement>(`[data-recovery-${name}]`);
  const [reload, home, copy, clear] = [find("reload"), find("home"), find("copy"), find("clear")];
  const status = find("status");
  let labelTimer: ReturnType<typeof setTimeout> | undefined;

  const report = (text: string) => {
    if (!status) return;
    status.textContent = text;
    status.hidden = !text;
  };

  const startReload = () => {
    if (!reload) return;
    reload.disabled = true;
    reload.textContent = RELOADING_LABEL;
    void reloadQuorvi(recoveryPath, report);
  };

  const showCopyState = (state: CopyState) => {
    if (!copy) return;
    copy.disabled = state === "copying";
    copy.ariaBusy = String(state === "copying");
    const spinner = document.createElement("span");
    spinner.className = "quorvi-recovery__spinner";
    copy.replaceChildren(...(state === "copying" ? [spinner] : []), COPY_LABELS[state]);
  };

  const copyReport = async () => {
    clearTimeout(labelTimer);
    showCopyState("copying");
    try {
      await copyDiagnosticReport({ source: "error-boundary", message: error instanceof Error ? error.message : "" });
      showCopyState("copied");
      labelTimer = setTimeout(() => showCopyState("idle"), COPIED_LABEL_MS);
    } catch {
      showCopyState("failed");
    }
  };

  reload?.addEventListener("click", startReload, { once: true });
  home?.addEventListener("click", () => window.location.assign("/"));
  copy?.addEventListener("click", copyReport);
  clear?.addEventListener("click", () => onClearLocalData?.());
  if (!showHomeAction) home?.remove();
  if (!onClearLocalData) clear?.remove();

  const dispose = () => {
    clearTimeout(labelTimer);
    panel.remove();
    if (panels.get(root) === dispose) panels.delete(root);
  };
  panels.set(root, dispose);
  return dispose;
}
