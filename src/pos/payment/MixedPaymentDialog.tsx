import { Plus } from "lucide-react";
import { useState } from "react";
import type { SplitPaymentMethod } from "../../core/rules/methodNames";
import { formatMoney } from "../../core/rules/money";
import { computeMixedPaymentAllocation, toSplitPaymentDraftRows } from "../../sales/records/mixedPayment";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { FormDialog } from "../../ui/modal/FormDialog";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import { usePosTotals } from "../state/usePosTotals";
import { MixedPaymentTotals } from "./MixedPaymentTotals";
import { listSplitPaymentMethods } from "./paymentMethods";
import { SplitMethodPicker } from "./SplitMethodPicker";
import { SplitPaymentRowFields } from "./SplitPaymentRowFields";
import { saveMixedPayment } from "./saveMixedPayment";
import { TransferAccountDialog } from "./TransferAccountDialog";
import { startTransferAccount } from "./transferAccountMemory";

/** Shares the total out among two or three methods. Nothing counts before it is saved. */
export function MixedPaymentDialog({ onClose }: { onClose: () => void }) {
  const stores = usePosStores();
  const settings = usePosShell((shell) => shell.settings);
  const { baseTotal } = usePosTotals();
  const methods = listSplitPaymentMethods(settings);
  const [rows, setRows] = useState(() =>
    toSplitPaymentDraftRows(stores.sale.getState().paymentBreakdown).filter(({ method }) => methods.includes(method)),
  );
  const [openAbove, setOpenAbove] = useState<"methods" | "account" | "new-account" | null>(null);
  const closeAbove = () => setOpenAbove(null);

  const { cardSurchargeEnabled, cardSurchargePercent, restaurantMode } = settings;
  const split = computeMixedPaymentAllocation({
    allocations: rows,
    baseTotal,
    cardSurchargeEnabled,
    cardSurchargePercent,
  });
  const freeMethods = methods.filter((method) => rows.every((row) => row.method !== method));
  const add = (method: SplitPaymentMethod) => {
    // Beside an amount that was typed, the next method most often pays the rest.
    const rest = split.allocatedBase > 0 && split.remainingBase > 0 ? String(split.remainingBase) : "";
    setRows([...rows, { method, baseAmount: rest }]);
    closeAbove();
  };
  const pick = (method: SplitPaymentMethod) => {
    if (method !== "Transferencia") return add(method);
    const { data } = stores.shell.getState();
    stores.sale.setState({ financeWalletId: startTransferAccount(settings.activeStoreId, data) });
    setOpenAbove("new-account");
  };
  return (
    <>
      <FormDialog
        onClose={onClose}
        onSubmit={() => saveMixedPayment(stores, split)}
        canSubmit={split.isValid}
        title="Pago mixto"
        maxWidth="sm:max-w-md"
        backLayerId="pos:mixed-payment"
        backLayerPriority={930}
      >
        <div className="flex items-center justify-between gap-3">
          <p className="text-muted">
            Valor a distribuir
            <output className="block font-bold text-ink text-title tabular-nums">{formatMoney(split.baseTotal)}</output>
          </p>
          <QuorviSecondaryButton icon={Plus} disabled={!freeMethods.length} onClick={() => setOpenAbove("methods")}>
            Agregar
          </QuorviSecondaryButton>
        </div>
        <p className="text-muted text-small">
          {restaurantMode
            ? "Usa mínimo dos métodos y distribuye el total exacto del pedido."
            : "Usa mínimo dos métodos. Contra entrega no está disponible en pagos mixtos."}
        </p>
        {rows.length ? (
          <ul className="divide-y divide-line border-line border-y">
            {split.breakdown.map((share) => (
              <SplitPaymentRowFields
                key={share.method}
                share={share}
                typed={rows.find(({ method }) => method === share.method)?.baseAmount ?? ""}
                onChange={(baseAmount) =>
                  setRows(rows.map((row) => (row.method === share.method ? { ...row, baseAmount } : row)))
                }
                onRemove={() => setRows(rows.filter(({ method }) => method !== share.method))}
                onChooseAccount={() => setOpenAbove("account")}
              />
            ))}
          </ul>
        ) : (
          <EmptyPlace
            title="Agrega los métodos para distribuir el pago."
            text="Disponibles: efectivo, transferencia y tarjeta."
          />
        )}
        <MixedPaymentTotals split={split} />
      </FormDialog>
      {openAbove === "methods" && <SplitMethodPicker methods={freeMethods} onPick={pick} onClose={closeAbove} />}
      {openAbove === "account" && <TransferAccountDialog isForShare onClose={closeAbove} />}
      {/* A new share takes the focus for its amount, so it comes when nothing lies over it any more. */}
      {openAbove === "new-account" && <TransferAccountDialog isForShare onClose={() => add("Transferencia")} />}
    </>
  );
}
