/*
 * Offers to switch on notices in a dialog that waits until the cloud can be reached and no install
 * dialog is open. An effect hands setCard to the preparation, which delivers the card to draw; the
 * answer is then stored under the card's key and the card is cleared. Clearing it makes the effect
 * run again, so the stored answer is what keeps the offer from returning.
 */
import { Bell } from "lucide-react";
import { useEffect, useState } from "react";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { useInstallation } from "../install/installation";
import { useCanReachCloud } from "../state/cloudSession";
import { enableDeviceNotifications } from "./enableNotifications";
import {
  type FirstRunOutcome,
  isFirstRunCardDue,
  type NotificationPromptCard,
  prepareFirstRunCard,
  settleFirstRun,
} from "./firstRunOffer";

/**
 * Looked up by the runtime of the card, so the keys here must match its values.
 */
const MESSAGES = {
  android:
    "Quorvi puede avisarte sobre pedidos, autorizaciones, soporte y alertas importantes aunque no estes dentro de la app.",
  web: "Quorvi puede avisarte sobre pedidos, autorizaciones, soporte y alertas importantes. Solo pediremos permiso despues de que toques activar.",
};

/** Offers notices once to each person, in each store and on each device. Mount it anew for another person or store. */
export function FirstRunCard() {
  const [card, setCard] = useState<NotificationPromptCard | null>(null);
  const [isRunning, setIsRunning] = useState(false);
  const isInstallDialogOpen = useInstallation(({ dialogPlatform }) => dialogPlatform !== null);
  // Once a card is there this turns false, which runs the effect's cleanup. The card itself stays
  // on screen even if the network goes, since drawing depends on card alone.
  const mayOffer = useCanReachCloud() && !isInstallDialogOpen && card === null;
  useEffect(() => {
    if (mayOffer && isFirstRunCardDue()) return prepareFirstRunCard(setCard);
  }, [mayOffer]);
  if (!card) return null;

  // Closing the window and "Recordar despues" both pass no status and count as "dismissed". The
  // outcome is stored before the card goes, so the check that follows already finds it.
  const dismissNotificationPromptCard = (status: FirstRunOutcome = "dismissed") => {
    settleFirstRun(card.key, status);
    setCard(null);
  };
  const enable = async () => {
    setIsRunning(true);
    // What this call returns isn't looked at: "requested" records that the person accepted, not
    // that the device was registered.
    await enableDeviceNotifications();
    dismissNotificationPromptCard("requested");
  };
  return (
    <QuorviModal isOpen onClose={() => dismissNotificationPromptCard()} title="Activa notificaciones">
      <div className="flex flex-col gap-6">
        <div className="flex gap-3">
          <span className="grid size-11 shrink-0 place-items-center rounded-control bg-surface-2 text-muted">
            <Bell size={21} aria-hidden />
          </span>
          <div className="flex flex-col gap-1">
            <p className="font-medium">Primer inicio en este dispositivo</p>
            <p className="text-muted">{MESSAGES[card.runtime]}</p>
          </div>
        </div>
        <div className="flex flex-wrap gap-2 *:grow">
          <QuorviSecondaryButton disabled={isRunning} onClick={() => dismissNotificationPromptCard()}>
            Recordar despues
          </QuorviSecondaryButton>
          <QuorviPrimaryButton loading={isRunning} onClick={enable}>
            {card.actionLabel}
          </QuorviPrimaryButton>
        </div>
      </div>
    </QuorviModal>
  );
}
