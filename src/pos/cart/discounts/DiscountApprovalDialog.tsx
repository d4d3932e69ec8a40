import { TriangleAlert } from "lucide-react";
import { useMemo } from "react";
import { formatPercent } from "../../../core/rules/money";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { usePosSale, usePosStores } from "../../state/PosSaleProvider";
import { buildDiscountRequest, sendDiscountRequest } from "./sendDiscountRequest";

/** Charging the cart comes to this where somebody else has to agree to its discount first. */
export function DiscountApprovalDialog({ onClose }: { onClose: () => void }) {
  const stores = usePosStores();
  const cart = usePosSale((state) => state.cart);
  // Another window may sell a part of the cart meanwhile: then only the rest is asked for.
  const request = useMemo(
    () => buildDiscountRequest({ ...stores.sale.getState(), cart }, stores.shell.getState()),
    [stores, cart],
  );
  const isSending = usePosSale(({ isProcessing }) => isProcessing);
  return (
    <FormDialog
      onClose={() => !isSending && onClose()}
      onSubmit={() => sendDiscountRequest(stores, request)}
      submitLabel="Enviar"
      isSaving={isSending}
      title="Confirmar autorización"
      maxWidth="sm:max-w-md"
    >
      <div className="flex gap-3">
        <TriangleAlert size={24} strokeWidth={1.8} aria-hidden className="shrink-0 text-warn" />
        <div className="flex flex-col gap-2">
          <p className="font-medium">Este descuento necesita autorización.</p>
          <p className="text-muted">
            Vas a enviar una solicitud de {formatPercent(request.requestedDiscount)} al administrador. ¿Deseas enviarla?
          </p>
        </div>
      </div>
    </FormDialog>
  );
}
