/*
 * A button that copies a diagnostic report and tells the outcome in its own label. It is locked
 * while copying; success returns to the resting label after a while, failure stays until the next
 * click.
 */
import { type ReactNode, useEffect, useRef, useState } from "react";
import { copyDiagnosticReport } from "../diagnostics/diagnosticReport";
import { COPIED_LABEL_MS, COPY_LABELS, type CopyState } from "./recoveryTexts";

interface CopyDiagnosticReportButtonProps {
  context?: object;
  className?: string;
  /** What the button says at rest. */
  children?: ReactNode;
}

export function CopyDiagnosticReportButton({
  context = {},
  className,
  children = COPY_LABELS.idle,
}: CopyDiagnosticReportButtonProps) {
  const [state, setState] = useState<CopyState>("idle");
  const labelTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Stops a pending label change when the button leaves the page.
  useEffect(() => () => clearTimeout(labelTimer.current), []);

  const copy = async () => {
    // Otherwise the timer of an earlier copy could reset the label in the middle of this one.
    clearTimeout(labelTimer.current);
    setState("copying");
    try {
      await copyDiagnosticReport(context);
      setState("copied");
      labelTimer.current = setTimeout(() => setState("idle"), COPIED_LABEL_MS);
    } catch {
      setState("failed");
    }
  };

  const isCopying = state === "copying";
  return (
    <button
      type="button"
      className={className}
      onClick={copy}
      disabled={isCopying}
      aria-busy={isCopying}
      aria-live="polite"
    >
      {isCopying && <span className="quorvi-recovery__spinner" />}
      {state === "idle" ? children : COPY_LABELS[state]}
    </button>
  );
}
