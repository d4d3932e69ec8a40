/*
 * Renders a placed order's transfer instructions from the checkout store, aged by the time that
 * has passed since they arrived. The stored transfer goes through useOpenTransfer once, and the
 * details and the confirm button get that same result, so they agree on whether the deadline is
 * over.
 */
import { useStore } from "zustand";
import { CheckoutNotice } from "../CheckoutNotice";
import type { TransferInstructions } from "../checkoutRecords";
import type { CheckoutViewProps } from "../checkoutState";
import { getCheckoutTexts } from "../checkoutTexts";
import { OrderNoticesSwitch } from "./OrderNoticesCard";
import { OutcomeActions } from "./OutcomeActions";
import { OutcomeHeading } from "./OutcomeHeading";
import { ConfirmTransferButton, TransferDetails } from "./TransferDetails";
import { useOpenTransfer } from "./useOpenTransfer";

/** Shown after an order was placed that waits for the buyer's transfer. */
export function TransferOutcome(props: CheckoutViewProps) {
  const transfer = useStore(props.checkout.store, (state) => state.transfer);
  return transfer && <OpenTransfer {...props} received={transfer} />;
}

/**
 * A component of its own, because hooks can't be called conditionally and useOpenTransfer needs a
 * transfer that isn't null.
 */
function OpenTransfer({ checkout, page, onClose, received }: CheckoutViewProps & { received: TransferInstructions }) {
  // With a window of 60 minutes, this holds 48 once 12.5 have passed, as the rest is rounded up.
  // After the deadline isExpired is set and the account number and key are empty, so the markup
  // below must use this and not received.
  const transfer = useOpenTransfer(received);
  const texts = getCheckoutTexts(page);
  const nextStep = page.whatsappBase
    ? " y confirma el comprobante por WhatsApp"
    : `: ${texts.store} lo confirma cuando le llegue`;
  return (
    <div className="flex flex-col gap-4">
      <OutcomeHeading sign="waiting" title={texts.created}>
        {transfer.isExpired
          ? "La tienda todavía no ha confirmado tu pago."
          : `${texts.reserved} Transfiere el total${nextStep}.`}
      </OutcomeHeading>
      <CheckoutNotice checkout={checkout} />
      <TransferDetails transfer={transfer} page={page} />
      <OrderNoticesSwitch checkout={checkout} page={page} />
      <OutcomeActions
        page={page}
        onClose={onClose}
        nextStep={page.whatsappBase && <ConfirmTransferButton transfer={transfer} page={page} className="col-span-2" />}
      />
    </div>
  );
}
