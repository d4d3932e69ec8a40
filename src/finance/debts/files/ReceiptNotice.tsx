import { type PointerEvent, useEffect, useRef, useState } from "react";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviLoadingSpinner } from "../../../ui/controls/QuorviLoadingSpinner";
import { BottomNotice } from "../../../ui/feedback/BottomNotices";
import { capturePointer } from "../../../ui/gestures/pointerCapture";
import type { DebtPanel } from "../debtPanel";
import type { DebtPayment, FinanceDebtRecord } from "../records/debtRecord";
import { buildDebtMovementReceiptImage } from "./receiptImage";
import { shareDebtMovementReceipt } from "./shareReceipt";

/** Offers the receipt of a payment just made. The next payment's takes its place. */
export function ReceiptNotice({ panel }: { panel: DebtPanel }) {
  const { receipt } = panel.windows;
  const record = panel.records.find(({ id }) => id === receipt?.debtId);
  const payment = record?.payments.find(({ id }) => id === receipt?.paymentId);
  if (!record || !payment) return null;
  // A payment that is corrected has another receipt.
  const key = `${payment.id}:${payment.editedAt}`;
  return <PaymentReceipt key={key} panel={panel} record={record} payment={payment} />;
}

interface PaymentReceiptProps {
  panel: DebtPanel;
  record: FinanceDebtRecord;
  payment: DebtPayment;
}

const TITLES = {
  preparing: "Generando comprobante",
  sharing: "Abriendo opciones para compartir",
  ready: "Comprobante listo",
  error: "No se pudo generar el comprobante",
};

function PaymentReceipt({ panel, record, payment }: PaymentReceiptProps) {
  const [status, setStatus] = useState<keyof typeof TITLES>("preparing");
  // As the record is right after the payment: what comes later changes its counts, and not this receipt.
  const [receipt] = useState(() => buildDebtMovementReceiptImage(record, { kind: "payment", movement: payment }));
  // Whatever ends later than the notice has no say over the one that took its place.
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    const finish = (reached: typeof status) => isShown.current && setStatus(reached);
    receipt.image.then(
      () => finish("ready"),
      () => finish("error"),
    );
    return () => {
      isShown.current = false;
    };
  }, [receipt]);

  const dismiss = () => panel.show({ receipt: null });
  const share = async () => {
    setStatus("sharing");
    const isShared = await shareDebtMovementReceipt(panel.shell, receipt);
    if (!isShown.current) return;
    if (isShared) dismiss();
    else setStatus("ready");
  };
  const isBusy = status === "preparing" || status === "sharing";
  return (
    <BottomNotice
      {...useSwipeAway(dismiss)}
      title={TITLES[status]}
      details={record.name}
      sign={isBusy && <QuorviLoadingSpinner size={34} />}
      closeLabel="Cerrar aviso de comprobante"
      onClose={isBusy ? undefined : dismiss}
      className="min-h-16 touch-none pr-2"
    >
      {status === "ready" && <QuorviPrimaryButton onClick={share}>Compartir</QuorviPrimaryButton>}
    </BottomNotice>
  );
}

const SWIPE_PX = 40;

/** In whatever direction. */
function useSwipeAway(dismiss: () => void) {
  const start = useRef<{ x: number; y: number }>(undefined);
  const end = () => {
    start.current = undefined;
  };
  return {
    onPointerDown(event: PointerEvent) {
      if (!event.isPrimary || event.button !== 0) return;
      capturePointer(event.nativeEvent);
      start.current = { x: event.clientX, y: event.clientY };
    },
    onPointerMove(event: PointerEvent) {
      if (!event.isPrimary || !start.current) return;
      if (Math.hypot(event.clientX - start.current.x, event.clientY - start.current.y) < SWIPE_PX) return;
      event.preventDefault();
      end();
      dismiss();
    },
    onPointerUp: end,
    onPointerCancel: end,
  };
}
