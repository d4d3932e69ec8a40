/*
 * Offers to generate the shipping guide of the order just sold. The offer waits in the sale store
 * until no receipt and no follow-up of a custom order is pending, and then the question is
 * mounted. A remembered "generate" answer skips the dialog and requests the guide at once;
 * otherwise the user's answer either requests it or drops the offer.
 */
import { useEffect, useState } from "react";
import type { OrderRecord } from "../../sales/records/saleRecords";
import { readLabelRecipient, readSoldRecipient } from "../../shipping/guides/parcelRecipient";
import { RecipientCheck } from "../../shipping/guides/RecipientCheck";
import { applyCurrentCustomerToOrder } from "../../shipping/quotes/orderCustomer";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { requestPostSaleGuide } from "./postSaleGuide";
import { type PostSaleGuideAnswer, readPostSaleGuideAnswer, rememberPostSaleGuideAnswer } from "./rememberedChoices";

/** Asks after a sale whether its guide is wanted now. The receipt and the workshop go first: their customer waits. */
export function GuidePrompt() {
  const order = usePosSale(({ guideOffer, pendingReceipt, customOrderFollowUp }) =>
    pendingReceipt || customOrderFollowUp ? null : guideOffer,
  );
  // The key gives each order a fresh question, so ticked boxes and the answer read at the start
  // don't carry over from the previous sale.
  return order && <Question key={order.id} order={order} />;
}

function Question({ order }: { order: OrderRecord }) {
  const stores = usePosStores();
  const storeId = usePosShell(({ settings }) => settings.activeStoreId);
  const customers = usePosShell(({ data }) => data.activeCustomers);
  // Read once when the question mounts. If it were read on each render, an answer remembered while
  // the dialog is open could change its course halfway.
  const [isAlwaysGenerated] = useState(() => readPostSaleGuideAnswer(storeId) === "generate");
  const [isLastQuestion, setIsLastQuestion] = useState(false);
  const [isRemembered, setIsRemembered] = useState(false);
  // Requesting the guide changes things outside this component, so it belongs in an effect and not
  // in the render. The modal below stays closed in this case.
  useEffect(() => {
    if (isAlwaysGenerated) requestPostSaleGuide(stores);
  }, [isAlwaysGenerated, stores]);
  // Both checkboxes have the same effect: whichever is ticked, the answer chosen now is kept for
  // the store. "No volver a preguntar" with "Generar guia" therefore means that later guides are
  // generated unasked. Closing the window counts as "skip", and with a box ticked that is
  // remembered, too.
  const answer = (chosen: PostSaleGuideAnswer) => {
    if (isLastQuestion || isRemembered) rememberPostSaleGuideAnswer(storeId, chosen);
    // The offer is left in place for the request, which gets only the stores and no order.
    // Skipping has to clear it here, or the question would stay.
    if (chosen === "generate") requestPostSaleGuide(stores);
    else stores.sale.setState({ guideOffer: null });
  };
  return (
    <QuorviModal
      isOpen={!isAlwaysGenerated}
      onClose={() => answer("skip")}
      title="Generar guia 99Envios"
      backLayerId="pos:shipping-guide-prompt"
      backLayerPriority={940}
      maxWidth="sm:max-w-md"
    >
      <p>
        El pedido {order.orderNumber && <span className="tabular-nums">#{order.orderNumber} </span>}
        tiene una cotizacion 99Envios lista. Puedes generar la guia ahora desde Pedidos.
      </p>
      <div className="mt-3">
        <RecipientCheck
          label={readLabelRecipient(applyCurrentCustomerToOrder({ ...order }, customers))}
          sold={readSoldRecipient({ ...order })}
        />
      </div>
      <div className="mt-2">
        <QuorviCheckbox
          label="No volver a preguntar"
          checked={isLastQuestion}
          onChange={({ target }) => setIsLastQuestion(target.checked)}
        />
        <QuorviCheckbox
          label="Recordar mi eleccion"
          checked={isRemembered}
          onChange={({ target }) => setIsRemembered(target.checked)}
        />
      </div>
      <ModalActions className="mt-4">
        <QuorviSecondaryButton onClick={() => answer("skip")}>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={() => answer("generate")}>Generar guia</QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}
