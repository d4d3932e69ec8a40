import { useStore } from "zustand";
import { formatMoney } from "../../../../core/rules/money";
import { QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import type { CheckoutViewProps } from "../checkoutState";
import { checkCheckoutStatus, isFinalSession, returnToGateway } from "../paymentStatus";
import { OutcomeActions } from "./OutcomeActions";
import { OutcomeHeading } from "./OutcomeHeading";

/** What the gateway says of the payment, as far as it has said anything. */
export function PaymentOutcome({ checkout, page, onClose }: CheckoutViewProps) {
  const { session, status, error } = useStore(checkout.store);
  if (!session) return null;
  const isApproved = session.status === "approved";
  const isOver = isFinalSession(session);
  return (
    <div className="flex flex-col gap-4">
      {isApproved ? (
        <OutcomeHeading sign="done" title="Pedido procesado">
          Tu pedido esta en espera de confirmacion. Puedes hacer seguimiento desde Consulta el estado de tu pedido.
        </OutcomeHeading>
      ) : (
        <OutcomeHeading
          sign={isOver ? "failed" : "waiting"}
          title={isOver ? "Pago no completado" : "Pago en validacion"}
        >
          Puedes actualizar el estado manualmente.
        </OutcomeHeading>
      )}
      {session.total > 0 && (
        <p className="text-center font-bold text-amount tabular-nums">{formatMoney(session.total)}</p>
      )}
      {error && (
        <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
          {error}
        </p>
      )}
      {status === "pending" && session.checkout && !page.isFromGateway && (
        <QuorviSecondaryButton onClick={() => returnToGateway(checkout)}>Volver a la pasarela</QuorviSecondaryButton>
      )}
      {!isApproved && (
        <QuorviSecondaryButton
          loading={status === "checking"}
          onClick={() => checkCheckoutStatus(checkout, session.id)}
        >
          Actualizar estado
        </QuorviSecondaryButton>
      )}
      <OutcomeActions page={page} onClose={onClose} />
    </div>
  );
}
