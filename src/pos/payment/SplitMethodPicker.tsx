import type { SplitPaymentMethod } from "../../core/rules/methodNames";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { PaymentMethodList } from "./PaymentMethodList";

interface SplitMethodPickerProps {
  methods: readonly SplitPaymentMethod[];
  onPick: (method: SplitPaymentMethod) => void;
  onClose: () => void;
}

export function SplitMethodPicker({ methods, onPick, onClose }: SplitMethodPickerProps) {
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Agregar método"
      maxWidth="sm:max-w-sm"
      backLayerId="pos:mixed-payment-method"
      backLayerLabel="Método para pago mixto"
      backLayerPriority={940}
    >
      <div className="flex flex-col gap-2">
        <PaymentMethodList methods={methods} onPick={onPick} />
        {!methods.length && <p className="text-muted">Ya agregaste todos los métodos disponibles.</p>}
      </div>
    </QuorviModal>
  );
}
