/*
 * Shows the invitation to reserve and owns the state of a reservation: the request being filled
 * in, whether it is being sent, and the last answer. The button starts a new request, the windows
 * patch it, and send passes it to the cloud. A success swaps the form for the reference code,
 * while a failure shows its reason over the form.
 */
import { CalendarClock } from "lucide-react";
import { type CSSProperties, useState } from "react";
import { buyersClient } from "../../../core/backend/buyersClient";
import { describeFailure } from "../../../core/backend/refusals";
import { toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import { type GuestFlowSettings, takesPublicReservations } from "../../../restaurant/settings/guestFlowSettings";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { lateWindow } from "../lateWindow";
import { newReservationRequest, type ReservationAnswer, type ReservationRequest } from "./reservationRequest";

/**
 * The dynamic import lets the code of the windows load apart from the card.
 */
const ReservationWindows = lateWindow(() => import("./ReservationWindows"), { hasAddress: false });

interface ReservationCardProps {
  catalogId: string;
  guestFlow: GuestFlowSettings;
  themeStyle: CSSProperties;
}

/** Lets guests ask the restaurant for a table. */
export function RestaurantPublicReservationCard({ catalogId, guestFlow, themeStyle }: ReservationCardProps) {
  // Undefined while no form is open. The actionId is made once per opening, and the patches of the
  // form leave it alone.
  const [request, setRequest] = useState<ReservationRequest>();
  const [isSending, setSending] = useState(false);
  const [answer, setAnswer] = useState<ReservationAnswer>();
  // Stands after the hooks, because React needs the same hooks in each render, even when the
  // settings change.
  if (!takesPublicReservations(guestFlow)) return null;

  const open = () => {
    // The answer to an earlier form would otherwise lie over the new one.
    setAnswer(undefined);
    setRequest(newReservationRequest());
  };
  const send = async () => {
    // Consent is checked here as well as in the form. A second call while one is running does
    // nothing, and neither does one without a catalogId.
    if (!request?.privacyConsent || isSending || !catalogId) return;
    setSending(true);
    try {
      const asked = { catalogId, ...request, consentVersion: "restaurant-reservation-v1" };
      const { referenceCode } = toFields(await buyersClient.restaurantPublicReservationCreate(asked));
      setAnswer({ referenceCode: toText(referenceCode) });
      // The guest may have opened another form meanwhile, which has to stay.
      setRequest((shown) => (shown?.actionId === request.actionId ? undefined : shown));
    } catch (error) {
      // The request is not touched here, so the next try carries the same actionId.
      setAnswer({ fault: describeFailure(error, "No fue posible solicitar la reserva. Intenta nuevamente.") });
    } finally {
      // Runs after success and failure alike. If it stayed true, the check at the top would turn
      // down each later send.
      setSending(false);
    }
  };
  return (
    <section
      aria-label="Reservas del restaurante"
      className="flex flex-wrap items-center gap-3 rounded-card border border-line px-4 py-3"
    >
      <CalendarClock size={20} aria-hidden className="shrink-0 text-muted" />
      <div className="min-w-0 flex-1 basis-48">
        <p className="font-semibold">Reserva tu mesa</p>
        <p>Solicita fecha, hora y número de personas. El restaurante confirmará tu reserva.</p>
      </div>
      <QuorviSecondaryButton onClick={open} className="max-sm:w-full">
        Reservar mesa
      </QuorviSecondaryButton>
      {(request || answer) && (
        <ReservationWindows
          request={request}
          answer={answer}
          isSending={isSending}
          themeStyle={themeStyle}
          onChange={(patch) => setRequest((shown) => shown && { ...shown, ...patch })}
          onSend={send}
          onAnswerRead={() => setAnswer(undefined)}
          onClose={() => setRequest(undefined)}
        />
      )}
    </section>
  );
}
