import { Check } from "lucide-react";
import { useState } from "react";
import { toFields } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import type { CustomOrderStatus } from "../../../sales/customOrders/customOrderStatuses";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { CustomOrderChanges } from "./customOrderChanges";
import { OrderHeading } from "./OrderHeading";

export interface ChangeDialogProps {
  order: StoreRow;
  changes: CustomOrderChanges;
  onClose: () => void;
}

/** Moves an order to any other step. It stays open until that is done: the next step depends on it. */
export function StatusDialog({ order, changes, onClose }: ChangeDialogProps) {
  const [isChanging, setIsChanging] = useState(false);
  const { statusId } = toFields(order.customOrder);
  const moveTo = async (status: CustomOrderStatus) => {
    setIsChanging(true);
    const isMoved = await changes.moveToStatus(order, status);
    setIsChanging(false);
    if (isMoved) onClose();
  };
  return (
    <QuorviModal
      isOpen
      onClose={() => !isChanging && onClose()}
      title="Cambiar estado del encargo"
      maxWidth="sm:max-w-md"
      backLayerId="custom-orders:status"
    >
      <OrderHeading order={order} showNotification={changes.showNotification} />
      <div role="radiogroup" aria-label="Estados del encargo" className="my-4 flex flex-col gap-2">
        {changes.listStatuses(order).map((status) => (
          <StatusOption
            key={status.id}
            status={status}
            isCurrent={status.id === statusId}
            disabled={isChanging}
            onChoose={() => moveTo(status)}
          />
        ))}
      </div>
      <QuorviSecondaryButton onClick={onClose} disabled={isChanging} className="w-full">
        Cancelar
      </QuorviSecondaryButton>
    </QuorviModal>
  );
}

interface StatusOptionProps {
  status: CustomOrderStatus;
  isCurrent: boolean;
  disabled: boolean;
  onChoose: () => void;
}

function StatusOption({ status, isCurrent, disabled, onChoose }: StatusOptionProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a press acts at once, which no arrow key may do on its way
    <button
      type="button"
      role="radio"
      aria-checked={isCurrent}
      disabled={isCurrent || disabled}
      onClick={onChoose}
      className="flex min-h-11 items-center gap-3 rounded-control border border-line px-3 py-2 text-left enabled:hover:border-ink aria-checked:border-ink aria-checked:font-semibold"
    >
      <span
        aria-hidden
        className="size-3 shrink-0 rounded-full outline-1 outline-muted"
        style={{ backgroundColor: status.color }}
      />
      <span className="min-w-0 flex-1 wrap-anywhere">{status.label}</span>
      {isCurrent && <Check size={18} aria-hidden className="shrink-0" />}
    </button>
  );
}
