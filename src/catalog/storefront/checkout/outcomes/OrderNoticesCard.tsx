/*
 * Offers the buyer notices about the progress of an order: a card that asks before the order, and
 * a switch that turns them off afterwards. Both read `orderNotices` from the checkout's store, and
 * so does the message they share. A click only starts a request or a cancellation, and the
 * components show its result when that state changes.
 */
import { Bell, BellOff } from "lucide-react";
import { useEffect } from "react";
import { useStore } from "zustand";
import { isIosBrowser } from "../../../../core/native/mobileBrowsers";
import { AppleSteps } from "../../../../notifications/AppleSteps";
import { QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import type { CheckoutViewProps } from "../checkoutState";
import { getCheckoutTexts } from "../checkoutTexts";
import { disableOrderPushNotices, loadPermission, requestOrderPushPermission } from "./orderNotices";

type NoticesProps = Pick<CheckoutViewProps, "checkout" | "page">;

/** Asks before the order whether the guest wants notices about its progress. */
export function OrderNoticesCard({ checkout, page }: NoticesProps) {
  // The button below is shown for "idle", "requesting" and "error", so a buyer can try again after
  // a failure. In any other state, such as "subscribed", the card keeps its explanation and the
  // message but offers no button.
  const { state } = useStore(checkout.store).orderNotices;
  const { thisOrder } = getCheckoutTexts(page);
  // Runs once when the card appears. A failure is swallowed because the notices are optional and
  // mustn't disturb the checkout. `void` makes the effect return nothing, as React would take a
  // returned value for a cleanup function.
  useEffect(() => void loadPermission().catch(() => {}), []);
  return (
    <section className="flex flex-col gap-3 rounded-card border border-line p-4">
      <div className="flex gap-3">
        <Bell size={20} aria-hidden className="mt-0.5 shrink-0 text-muted" />
        <div className="min-w-0">
          <h3 className="font-semibold">¿Deseas permitir notificaciones para avisarte el proceso de tu pedido?</h3>
          <p className="text-muted text-small">
            Son opcionales, se vinculan solo a {thisOrder} y nunca incluyen tu dirección, teléfono ni datos de pago.
          </p>
        </div>
      </div>
      {isIosBrowser() && <AppleSteps button="Permitir avisos" />}
      <NoticesMessage checkout={checkout} />
      {(state === "idle" || state === "error" || state === "requesting") && (
        <QuorviSecondaryButton
          loading={state === "requesting"}
          autoLoading={false}
          onClick={() => void requestOrderPushPermission(checkout)}
        >
          {state === "requesting" ? "Solicitando permiso…" : `Permitir avisos de ${thisOrder}`}
        </QuorviSecondaryButton>
      )}
    </section>
  );
}

/** Shows after the order whether notices are on, and allows turning them off. */
export function OrderNoticesSwitch({ checkout, page }: NoticesProps) {
  // The message decides whether anything is shown, and the state decides only about the button.
  // Whoever sets "subscribed" must therefore set a message too, or the buyer gets no way to turn
  // the notices off.
  const { state, message } = useStore(checkout.store).orderNotices;
  if (!message) return null;
  return (
    <div className="flex flex-col gap-2">
      <NoticesMessage checkout={checkout} />
      {state === "subscribed" && (
        <QuorviSecondaryButton icon={BellOff} onClick={() => disableOrderPushNotices(checkout)}>
          Desactivar avisos de {getCheckoutTexts(page).thisOrder}
        </QuorviSecondaryButton>
      )}
    </div>
  );
}

/**
 * `role="status"` lets screen readers announce a new message without interrupting. An error is
 * marked by colour alone, so its text has to say what went wrong.
 */
function NoticesMessage({ checkout }: Pick<NoticesProps, "checkout">) {
  const { state, message } = useStore(checkout.store).orderNotices;
  if (!message) return null;
  return (
    <p role="status" className={`text-small ${state === "error" ? "text-warn" : "text-muted"}`}>
      {message}
    </p>
  );
}
