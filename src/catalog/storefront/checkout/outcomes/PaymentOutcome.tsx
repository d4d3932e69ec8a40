/*
 * Tells the buyer how a payment at a gateway stands and offers what can be done next. The session
 * and the status in the checkout's store are reduced to one key of `OUTCOMES`, which sets the
 * sign, title and text. The buttons are decided separately, from whether the session is over, is
 * approved or can still be continued at the gateway. Clicks go to the functions of `paymentStatus`
 * or to the page's callbacks, and a changed store renders the result.
 */
import { useStore } from "zustand";
import { formatMoney } from "../../../../core/rules/money";
import {
  type QuorviButtonProps,
  QuorviPrimaryButton,
  QuorviSecondaryButton,
} from "../../../../ui/controls/QuorviButtons";
import { storefrontAccentButtonStyle } from "../../merchandising/accentButtonStyle";
import type { CheckoutSessionView } from "../checkoutRecords";
import type { CheckoutViewProps } from "../checkoutState";
import { checkCheckoutStatus, isFinalSession, leaveGateway, returnToGateway } from "../paymentStatus";
import { OutcomeActions } from "./OutcomeActions";
import { OutcomeHeading } from "./OutcomeHeading";

/** What the buyer reads of each state that a payment can be in. */
const OUTCOMES = {
  paidInVain: {
    sign: "failed",
    title: "Pago por devolver",
    text: "Este pedido no se prepara, y la tienda te devuelve el dinero. Lee por qué en Consulta el estado de tu pedido.",
  },
  approved: {
    sign: "done",
    title: "Pedido procesado",
    text: "Tu pedido esta en espera de confirmacion. Puedes hacer seguimiento desde Consulta el estado de tu pedido.",
  },
  asking: {
    sign: "waiting",
    title: "Consultando tu pedido",
    text: "Lo último que supimos está en Consultar.",
  },
  unknown: {
    sign: "waiting",
    title: "No sabemos cómo va tu pedido",
    text: "Lo último que supimos está en Consultar.",
  },
  failed: {
    sign: "failed",
    title: "Pago no completado",
    text: "Puedes actualizar el estado manualmente.",
  },
  atGateway: {
    sign: "waiting",
    title: "Pago pendiente",
    text: "La pasarela todavía no confirma tu pago. Si ya pagaste, espera un momento y actualiza el estado; si no, vuelve a la pasarela.",
  },
  inValidation: {
    sign: "waiting",
    title: "Pago en validacion",
    text: "Puedes actualizar el estado manualmente.",
  },
} as const;

/**
 * The order of the checks matters. A session can be approved and paid in vain at once, and must
 * then announce the refund instead of success. An empty `orderId` is checked before the remaining
 * states because nothing reliable is known about such an order yet.
 */
function findOutcome(session: CheckoutSessionView, isAsking: boolean): keyof typeof OUTCOMES {
  if (session.isPaidInVain) return "paidInVain";
  if (session.status === "approved") return "approved";
  // The buyer came back to this page, and the cloud hasn't answered yet. It could also be an order that is paid at the
  // door.
  if (session.orderId === "") return isAsking ? "asking" : "unknown";
  // Approved sessions have already returned above, so a session that is final at this point has
  // failed. This must stay ahead of the next line, because a declined session may still carry a
  // `checkout`.
  if (isFinalSession(session)) return "failed";
  // The session is still open here. With a `checkout` there is a gateway page to go back to;
  // without one the buyer can only wait and refresh.
  return session.checkout === undefined ? "inValidation" : "atGateway";
}

/** Shows the state of a payment at a gateway, as far as it is known. */
export function PaymentOutcome({ checkout, page, onClose }: CheckoutViewProps) {
  const { session, status, error } = useStore(checkout.store);
  // Optional: if the page gives no such callback, both buttons for choosing another method are
  // left out.
  const { onChooseAgain } = page;
  if (!session) return null;
  // Has two effects: it puts the refresh button into its loading state, and it chooses "asking"
  // over "unknown" while the order's number is missing.
  const isAsking = status === "checking";
  // Once a payment is approved there is no refresh button, and no offer to choose another method.
  const isApproved = session.status === "approved";
  const isOver = isFinalSession(session);
  // The gateway's page can be opened again only while no payment is known.
  const canReturn = !isOver && session.checkout !== undefined;
  // Two examples show how the texts and buttons meet. A pending session with a `checkout` reads
  // "Pago pendiente" and gets "Volver a la pasarela" as its next step, with "No pagué" above it if
  // another choice is possible. A declined one reads "Pago no completado", can't return even if it
  // has a `checkout`, and gets "Elegir otro método" as its next step instead.
  const { sign, title, text } = OUTCOMES[findOutcome(session, isAsking)];
  return (
    <div className="flex flex-col gap-4">
      <OutcomeHeading sign={sign} title={title}>
        {text}
      </OutcomeHeading>
      {session.total > 0 && (
        <p className="text-center font-bold text-amount tabular-nums">{formatMoney(session.total)}</p>
      )}
      {error && (
        <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
          {error}
        </p>
      )}
      {!isApproved && (
        <QuorviSecondaryButton loading={isAsking} onClick={() => checkCheckoutStatus(checkout, session.id)}>
          Actualizar estado
        </QuorviSecondaryButton>
      )}
      {canReturn && onChooseAgain && (
        <QuorviSecondaryButton onClick={() => leaveGateway(checkout)}>
          No pagué: elegir otro método
        </QuorviSecondaryButton>
      )}
      <OutcomeActions
        page={page}
        onClose={onClose}
        nextStep={
          canReturn ? (
            <NextStep onClick={() => returnToGateway(checkout)}>Volver a la pasarela</NextStep>
          ) : (
            isOver && !isApproved && onChooseAgain && <NextStep onClick={onChooseAgain}>Elegir otro método</NextStep>
          )
        }
      />
    </div>
  );
}

/**
 * Spans two grid columns, which sets it apart from the two buttons that `OutcomeActions` puts
 * after it.
 */
const NextStep = (button: Pick<QuorviButtonProps, "onClick" | "children">) => (
  <QuorviPrimaryButton {...button} style={storefrontAccentButtonStyle} className="col-span-2" />
);
