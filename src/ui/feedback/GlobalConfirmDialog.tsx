import { type Dispatch, type ReactNode, type SetStateAction, useEffect, useState } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { waitTwoFrames } from "../../core/runtime/busyIndicator";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../controls/QuorviButtons";
import { QuorviModal } from "../modal/QuorviModal";
import type { Notification } from "./notification";
import { TopBanner } from "./TopBanner";

/** A question that a screen hands to the shell. Each call brings a new record: the dialog tells them apart by identity. */
export interface ConfirmRequest {
  title?: string;
  msg?: ReactNode;
  cancelText?: string;
  confirmText?: string;
  loadingText?: string;
  /** Red, unless it is false. */
  danger?: boolean;
  /** Seconds to think before it can be confirmed. */
  waitSeconds?: number;
  keepOpenWhileRunning?: boolean;
  /** A result of false means that it wasn't done. */
  action?: () => unknown;
  cancelAction?: () => unknown;
}

interface GlobalConfirmDialogProps {
  confirmDialog: ConfirmRequest | null;
  setConfirmDialog: Dispatch<SetStateAction<ConfirmRequest | null>>;
  notification: Notification | null;
  setNotification: (notification: Notification | null) => void;
}

export function GlobalConfirmDialog({
  confirmDialog,
  setConfirmDialog,
  notification,
  setNotification,
}: GlobalConfirmDialogProps) {
  return (
    <>
      {confirmDialog && <ConfirmDialog request={confirmDialog} setRequest={setConfirmDialog} />}
      <TopBanner notification={notification} onClose={() => setNotification(null)} />
    </>
  );
}

interface ConfirmDialogProps {
  request: ConfirmRequest;
  setRequest: GlobalConfirmDialogProps["setConfirmDialog"];
}

function ConfirmDialog({ request, setRequest }: ConfirmDialogProps) {
  const { translate } = useQuorviLanguage();
  const { number, remainingSeconds, isRunning, setIsRunning } = useProgress(request);
  const title = request.title || translate("Confirmar acción", "Confirm action");

  const cancel = async () => {
    if (isRunning) return;
    setRequest(null);
    await waitTwoFrames();
    try {
      await request.cancelAction?.();
    } catch (error) {
      console.error("Confirm cancel action failed:", error);
    }
  };

  const confirm = async (): Promise<unknown> => {
    if (isRunning || remainingSeconds > 0) return false;
    try {
      if (request.keepOpenWhileRunning) return await runOpen();
      setRequest(null);
      // The closing is on the screen before the work begins.
      await waitTwoFrames();
      await request.action?.();
      return true;
    } catch (error) {
      console.error("Confirm action failed:", error);
      return false;
    }
  };

  const runOpen = async () => {
    setIsRunning(true);
    try {
      const result = await request.action?.();
      // The action may have asked the next question.
      if (result !== false) setRequest((current) => (current === request ? null : current));
      return result;
    } finally {
      setIsRunning(false);
    }
  };

  const confirmLabel = isRunning
    ? request.loadingText || translate("Procesando...", "Processing...")
    : remainingSeconds > 0
      ? `${translate("Confirmar", "Confirm")} (${remainingSeconds}s)`
      : request.confirmText || translate("Sí, confirmar", "Yes, confirm");

  return (
    // Nobody types into a question, so that it needn't follow the keyboard.
    <QuorviModal isOpen onClose={cancel} title={title} zIndex="z-[700]" maxWidth="sm:max-w-md" keyboardAware={false}>
      <div className="text-center text-muted">{request.msg}</div>
      {/* Buttons of their own for each request: one that a running action opens must not find its button locked. */}
      <div key={number} className="mt-6 grid grid-cols-2 gap-2">
        <QuorviSecondaryButton onClick={cancel} disabled={isRunning}>
          {request.cancelText || translate("Cancelar", "Cancel")}
        </QuorviSecondaryButton>
        <QuorviPrimaryButton
          onClick={confirm}
          loading={isRunning}
          disabled={remainingSeconds > 0}
          className={request.danger === false ? "" : "bg-bad"}
        >
          {confirmLabel}
        </QuorviPrimaryButton>
      </div>
    </QuorviModal>
  );
}

interface Progress {
  request: ConfirmRequest;
  /** Counts the requests that this dialog has shown. */
  number: number;
  remainingSeconds: number;
  isRunning: boolean;
}

/** The progress of the shown request. The next one begins anew, whatever still runs for earlier ones. */
function useProgress(request: ConfirmRequest) {
  const [progress, setProgress] = useState(() => beginProgress(request, 1));
  if (progress.request !== request) setProgress(beginProgress(request, progress.number + 1));

  const isCounting = progress.remainingSeconds > 0;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each request has whole seconds of its own
  useEffect(() => {
    if (!isCounting) return;
    const interval = setInterval(() => setProgress(lowerCountdown), 1_000);
    return () => clearInterval(interval);
  }, [isCounting, request]);

  const setIsRunning = (isRunning: boolean) =>
    setProgress((current) => (current.request === request ? { ...current, isRunning } : current));
  return { ...progress, setIsRunning };
}

function lowerCountdown(progress: Progress): Progress {
  return { ...progress, remainingSeconds: Math.max(0, progress.remainingSeconds - 1) };
}

function beginProgress(request: ConfirmRequest, number: number): Progress {
  return { request, number, remainingSeconds: Math.max(0, Number(request.waitSeconds) || 0), isRunning: false };
}
