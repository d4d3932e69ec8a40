import { type PointerEvent, useEffect, useRef, useState } from "react";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviLoadingSpinner } from "../../../ui/controls/QuorviLoadingSpinner";
import { BottomNotice } from "../../../ui/feedback/BottomNotices";
import { capturePointer } from "../../../ui/gestures/pointerCapture";
import type { DebtPanel } from "../debtPanel";
import type { DebtPayment, FinanceDebtRecord } from "../records/debtRecord";
import { buildDebtMovementReceiptImage } from "./receiptImage";
import { shareDebtMovementReceipt } from "./shareReceipt";

/** Offers the receipt of the payment just made. The next payment's notice replaces it. */
export function ReceiptNotice({ panel }: { panel: DebtPanel }) {
  const { receipt } = panel.windows;
  const record = panel.records.find(({ id }) => id === receipt?.debtId);
  const payment = record?.payments.find(({ id }) => id === receipt?.paymentId);
  if (!record || !payment) return null;
  // A corrected payment gets a new receipt.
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
  // Drawn from the record as it was right after the payment: later payments change its counts, and must not change this
  // receipt.
  const [receipt] = useState(() => buildDebtMovementReceiptImage(record, { kind: "payment", movement: payment }));
  // Sharing may end after another notice has taken this one's place, and must not close that one.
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

/** Closes the notice when it is swiped away in any direction. */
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
