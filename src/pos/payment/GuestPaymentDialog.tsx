import { QuorviModal } from "../../ui/modal/QuorviModal";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import { PaymentMethodList } from "./PaymentMethodList";
import { listPaymentMethods } from "./paymentMethods";
import { selectPosPaymentMethod } from "./selectPosPaymentMethod";

/**
 * Asks how a restaurant's guest has paid at the door. Nothing is charged yet, since a surcharge or an account may
 * belong to it.
 */
export function GuestPaymentDialog({ onClose }: { onClose: () => void }) {
  const stores = usePosStores();
  const settings = usePosShell((shell) => shell.settings);
  const select = (method: string) => {
    onClose();
    selectPosPaymentMethod(stores, method);
  };
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="¿Con qué pagó?"
      maxWidth="sm:max-w-sm"
      backLayerId="pos:guest-payment"
      backLayerLabel="Pago al recibir"
      backLayerPriority={930}
    >
      <div className="flex flex-col gap-2">
        <PaymentMethodList methods={listPaymentMethods(settings)} onPick={select} />
      </div>
    </QuorviModal>
  );
}
