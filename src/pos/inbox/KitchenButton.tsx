/*
 * Offers the button that sends an order to the kitchen, directly or by way of a dialog. Both ways
 * end in `sendToKitchen`; the dialog adds the address and the fee agreed on with the buyer. Each
 * way has its own click guard, whose `pending` shows as loading on the button or as saving in the
 * form.
 */
import { useState } from "react";
import { formatMoney, parseAmount } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { getCatalogOrderBuyer, getCatalogOrderBuyerName } from "../../customers/buyer";
import { AmountLine } from "../../ui/AmountLine";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { useClickGuard } from "../../ui/controls/useClickGuard";
import { FormDialog } from "../../ui/modal/FormDialog";
import { usePosStores } from "../state/PosSaleProvider";
import { type AgreedDelivery, sendToKitchen } from "./sendToKitchen";

/** Sends a guest's order to the kitchen. For one that has to be brought, it asks first what was agreed on for that. */
export function KitchenButton({ order, disabled }: { order: StoreRow; disabled: boolean }) {
  const stores = usePosStores();
  // The dialog is mounted only while this is true, so opening it again starts from the buyer's
  // address and an empty fee.
  const [isAsking, setIsAsking] = useState(false);
  const { pending, handleClick: send } = useClickGuard((waiting: StoreRow) => sendToKitchen(stores, waiting));
  return (
    <>
      <QuorviPrimaryButton
        loading={pending}
        disabled={disabled}
        onClick={() => (order.awaitsDeliveryPrice === true ? setIsAsking(true) : send(order))}
      >
        Enviar a cocina
      </QuorviPrimaryButton>
      {isAsking && <DeliveryDialog order={order} onClose={() => setIsAsking(false)} />}
    </>
  );
}

function DeliveryDialog({ order, onClose }: { order: StoreRow; onClose: () => void }) {
  const stores = usePosStores();
  const buyer = getCatalogOrderBuyer(order);
  // The buyer's address is only the initial value. What is typed here stays in the dialog until it
  // is submitted, and a later change of the order does not overwrite it.
  const [address, setAddress] = useState(buyer.address);
  // Kept as the typed text and parsed where it is needed. The total and the submitted fee go
  // through the same `parseAmount`, so the buyer is charged what the dialog shows: 20.000 and a
  // fee of "7000" make 27.000.
  const [typedFee, setTypedFee] = useState("");
  // Closes only when sending reports success. Otherwise the dialog stays open with the address and
  // fee still filled in, ready for another try.
  const { pending, handleClick: send } = useClickGuard(async (agreed: AgreedDelivery) => {
    if (await sendToKitchen(stores, order, agreed)) onClose();
  });
  return (
    <FormDialog
      onClose={onClose}
      onSubmit={() => send({ address: address.trim(), deliveryFee: parseAmount(typedFee) })}
      isSaving={pending}
      submitLabel="Enviar a cocina"
      title="Valor del domicilio"
      maxWidth="sm:max-w-md"
      backLayerId="pos:catalog-orders:delivery"
      backLayerLabel="Valor del domicilio"
      backLayerPriority={930}
    >
      <p className="text-muted">
        Acuerda el valor con {getCatalogOrderBuyerName(order) || "el cliente"}
        {buyer.phone && ` (tel. ${buyer.phone})`} antes de enviar el pedido.
      </p>
      <QuorviTextField
        label="Dirección de entrega"
        required
        maxLength={200}
        value={address}
        onChange={({ target }) => setAddress(target.value)}
      />
      <QuorviNumberField
        isMoney
        required
        label="Valor del domicilio"
        min={0}
        placeholder="Ej. 6.000"
        value={typedFee}
        onChange={({ target }) => setTypedFee(target.value)}
      />
      <AmountLine label="Total a cobrar" className="font-semibold">
        {formatMoney(toAmount(order.total) + parseAmount(typedFee))}
      </AmountLine>
    </FormDialog>
  );
}
