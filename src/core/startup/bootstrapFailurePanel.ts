/*
 * Draws the recovery panel with plain DOM calls and wires its buttons. The caller hands over the
 * root, the error and the ways out it wants to offer; the panel's frame comes from fixed texts,
 * the buttons are added to it as elements, and only then does it replace what the root held. The
 * failure is reported last, and the returned function removes the panel. Each button keeps its own
 * state, so reloading and copying run independently of each other.
 */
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
import { getHomeAddress } from "./waysBack";

/**
 * The recovery screen for when the application couldn't even start: drawn without React, whose code may be just what is
 * missing.
 */
interface FailurePanelOptions {
  /**
   * Reported whole, while the copied report gets only its message, and only when it is an Error.
   */
  error: unknown;
  recoveryPath?: string;
  showHomeAction?: boolean;
  /** Empties the caches and keeps the shop's data. */
  onClearLocalData?: () => unknown;
}

/** Takes the place of all that the root held. Returns the function that takes the panel away again. */
export function renderBootstrapFailure(root: Element, options: FailurePanelOptions): () => void {
  const panel = document.createElement("main");
  panel.className = "quorvi-bootstrap-failure quorvi-recovery";
  // Only constants go into this markup. The error's text stays out of it, as it could hold
  // anything.
  panel.innerHTML = `
    <style>${RECOVERY_STYLE}</style>
    <section class="quorvi-recovery__card">
      <h1>${RECOVERY_TITLE}</h1>
      <p>${RECOVERY_EXPLANATION}</p>
      <div class="quorvi-recovery__actions"></div>
    </section>`;
  // The buttons carry listeners, which markup can't, so they are appended as elements once their
  // container exists.
  panel.querySelector(".quorvi-recovery__actions")?.append(...createActions(options));
  root.replaceChildren(panel);
  // The panel is in the root by now, so the person has the ways out before the report is made.
  reportClientError(options.error, { source: "native-bootstrap-failure", module: "render", severity: "critical" });
  return () => panel.remove();
}

function createActions({
  error,
  recoveryPath = "/",
  showHomeAction = true,
  onClearLocalData,
}: FailurePanelOptions): HTMLElement[] {
  // The status line is spread in right after its button, so it stands between reloading and the
  // other actions.
  const actions = [...createReloadAction(recoveryPath)];
  if (showHomeAction) actions.push(createButton("home", HOME_LABEL, () => window.location.assign(getHomeAddress())));
  actions.push(createCopyButton(error));
  if (onClearLocalData) actions.push(createButton("clear", REFRESH_LABEL, () => onClearLocalData()));
  return actions;
}

/** The button, and the line below it that tells how far the recovery has come. */
function createReloadAction(recoveryPath: string): [HTMLButtonElement, HTMLParagraphElement] {
  const status = document.createElement("p");
  status.role = "status";
  status.hidden = true;
  status.dataset.recoveryStatus = "";
  // An empty text hides the line again, so no blank gap is left between the buttons.
  const report = (text: string) => {
    status.textContent = text;
    status.hidden = !text;
  };
  const button = createButton("reload", RELOAD_LABEL, () => {
    // Nothing here enables the button again: one press starts one recovery, and from then on the
    // line below speaks for it.
    button.disabled = true;
    button.textContent = RELOADING_LABEL;
    void reloadQuorvi(recoveryPath, report);
  });
  return [button, status];
}

function createCopyButton(error: unknown): HTMLButtonElement {
  let labelTimer: ReturnType<typeof setTimeout> | undefined;
  // Replaces the whole content of the button, so a spinner never outlives the copying state. A
  // disabled button takes no clicks, which keeps two copies from running at once.
  const show = (state: CopyState) => {
    const isCopying = state === "copying";
    button.disabled = isCopying;
    button.ariaBusy = String(isCopying);
    button.replaceChildren(...(isCopying ? [createSpinner()] : []), COPY_LABELS[state]);
  };
  const button = createButton("copy", COPY_LABELS.idle, async () => {
    // A second press soon after a copy would otherwise meet the first one's timer, which would put
    // the idle label over the new state and enable the button too early.
    clearTimeout(labelTimer);
    show("copying");
    try {
      await copyDiagnosticReport({ source: "error-boundary", message: error instanceof Error ? error.message : "" });
      show("copied");
      labelTimer = setTimeout(() => show("idle"), COPIED_LABEL_MS);
    } catch {
      // No timer follows here: the failure stays readable until the next press, which tries again.
      show("failed");
    }
  });
  button.ariaLive = "polite";
  button.ariaBusy = "false";
  return button;
}

/**
 * The keys also name the data attribute of each button, as in `data-recovery-copy`, so renaming
 * one changes both.
 */
const TONES = {
  reload: "quorvi-recovery__primary",
  home: "",
  copy: "quorvi-recovery__warn",
  clear: "quorvi-recovery__bad",
};

function createButton(action: keyof typeof TONES, label: string, onClick: () => unknown): HTMLButtonElement {
  const button = document.createElement("button");
  button.type = "button";
  button.className = TONES[action];
  button.setAttribute(`data-recovery-${action}`, "");
  button.textContent = label;
  button.addEventListener("click", onClick);
  return button;
}

function createSpinner(): HTMLElement {
  const spinner = document.createElement("span");
  spinner.className = "quorvi-recovery__spinner";
  return spinner;
}
