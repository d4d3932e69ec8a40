import { type Dispatch, type ReactNode, type SetStateAction, useEffect, useState } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { waitTwoFrames } from "../../core/runtime/busyIndicator";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../controls/QuorviButtons";
import { QuorviModal } from "../modal/QuorviModal";
import { type Notification, TopBanner } from "./TopBanner";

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
      {notification && <TopBanner notification={notification} onClose={() => setNotification(null)} />}
    </>
  );
}

interface ConfirmDialogProps {
  request: ConfirmRequest;
  setRequest: GlobalConfirmDialogProps["setConfirmDialog"];
}

function ConfirmDialog({ request, setRequest }: ConfirmDialogProps) {
  const { translate } = useQuorviLanguage();
  const [runningRequest, setRunningRequest] = useState<ConfirmRequest>();
  const remainingSeconds = useCountdown(request);
  const isRunning = runningRequest === request;
  const { title = translate("Confirmar acción", "Confirm action"), msg, danger = true } = request;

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
    setRunningRequest(request);
    try {
      const result = await request.action?.();
      // The action may have asked the next question.
      if (result !== false) setRequest((current) => (current === request ? null : current));
      return result;
    } finally {
      setRunningRequest(undefined);
    }
  };

  const confirmLabel = isRunning
    ? (request.loadingText ?? translate("Procesando...", "Processing..."))
    : remainingSeconds > 0
      ? `${translate("Confirmar", "Confirm")} (${remainingSeconds}s)`
      : (request.confirmText ?? translate("Sí, confirmar", "Yes, confirm"));

  return (
    <QuorviModal isOpen onClose={cancel} title={title} zIndex="z-[700]" maxWidth="sm:max-w-md">
      <div className="text-center text-muted">{msg}</div>
      <div key={keyOf(request)} className="mt-6 grid grid-cols-2 gap-2">
        <QuorviSecondaryButton onClick={cancel} disabled={isRunning}>
          {request.cancelText ?? translate("Cancelar", "Cancel")}
        </QuorviSecondaryButton>
        <QuorviPrimaryButton
          onClick={confirm}
          loading={isRunning}
          disabled={remainingSeconds > 0}
          className={danger ? "bg-bad" : ""}
        >
          {confirmLabel}
        </QuorviPrimaryButton>
      </div>
    </QuorviModal>
  );
}

const keys = new WeakMap<ConfirmRequest, number>();
let requestCount = 0;

/** Buttons of their own for each request: one that a running action opens must not find its button locked. */
function keyOf(request: ConfirmRequest): number {
  const key = keys.get(request) ?? ++requestCount;
  keys.set(request, key);
  return key;
}

function useCountdown(request: ConfirmRequest): number {
  const [countdown, setCountdown] = useState({ request, seconds: readWait(request) });
  if (countdown.request !== request) setCountdown({ request, seconds: readWait(request) });
  const isCounting = countdown.seconds > 0;
  useEffect(() => {
    if (!isCounting) return;
    const lower = () =>
      setCountdown((current) =>
        current.request === request ? { request, seconds: Math.max(0, current.seconds - 1) } : current,
      );
    const interval = setInterval(lower, 1_000);
    return () => clearInterval(interval);
  }, [isCounting, request]);
  return countdown.request === request ? countdown.seconds : readWait(request);
}

function readWait({ waitSeconds }: ConfirmRequest): number {
  return Math.max(0, Number(waitSeconds) || 0);
}
