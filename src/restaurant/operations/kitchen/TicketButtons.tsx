/*
 * Derives from an order's lines which step the whole ticket can take next, and from the order and
 * the user's rights which prints are offered. Steps go through `press`, which drops a click that
 * comes right after the next step has changed. A first print goes straight to the action, while
 * the others open a dialog that asks for a reason.
 */
import { CheckCheck, Play, Printer } from "lucide-react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { isBlockedByAllergy, type KitchenTicketAction, suitsKitchenAction } from "../../kitchen/kitchenActions";
import type { KitchenLine } from "../../kitchen/kitchenLines";
import { hasPaper } from "../../kitchen/stations";
import { wasTicketPrinted } from "../../orders/restaurantOrder";
import { isOperationAllowed } from "../../staff/operationCapabilities";
import type { BoardDialog, CardPartProps } from "../boardView";
import { NextStepButton } from "../NextStepButton";
import { useSteadyPress } from "./useSteadyPress";

interface TicketButtonsProps extends CardPartProps {
  /** The lines that the card shows. */
  lines: readonly KitchenLine[];
}

type SpecialPrint = Extract<BoardDialog, { name: "print" }>["printType"];

/** Before a card's status buttons: what is done with the whole ticket, and its prints. */
export function TicketButtons({ order, lines, view, isUpdating }: TicketButtonsProps) {
  const { actions, capabilities, stationId, openDialog } = view;
  const isCanceled = order.restaurantStatus === "canceled";
  // A canceled order counts as one without dishes here, so neither step is offered for it.
  const cooked = isCanceled ? [] : lines;
  const queued = cooked.filter((line) => suitsKitchenAction(line, "start"));
  // The length is checked because `every` is true of an empty list. A single line that is already
  // ready withholds the step.
  const isAllPreparing = cooked.length > 0 && cooked.every((line) => suitsKitchenAction(line, "ready"));
  // Looks at queued lines only: an unconfirmed allergy of a dessert that is still held doesn't
  // stop the soup.
  const isBlocked = queued.some((line) => isBlockedByAllergy(line, "start"));
  // Once the last queued line is started, this goes from "queued" to "preparing" and "Ticket
  // listo" replaces "Iniciar ticket"; a press within 600 ms of that does nothing.
  const press = useSteadyPress(queued.length > 0 ? "queued" : isAllPreparing ? "preparing" : "done");
  const update = (concerned: readonly KitchenLine[], action: KitchenTicketAction) =>
    press(() => actions.onTicketUpdate?.(order, concerned, action, stationId));

  // As for each of its dishes: a cashier sees the kitchen's board, too.
  const isDisabled = isUpdating || !actions.onTicketUpdate || !isOperationAllowed(capabilities, "update");
  // Without the length check a ticket with no lines left would count as paperless, and its change
  // could no longer be printed.
  const isPaperless = lines.length > 0 && lines.every(({ kitchen }) => !hasPaper(view.stations, kitchen.stationId));
  // Where all of a station's dishes were taken off, only the change is left to print.
  const isTakenOff = lines.length === 0 && order.items.length > 0;
  // Asked for the station on view: what the kitchen has printed can still be a first print at the
  // bar.
  const isPrinted = wasTicketPrinted(order, stationId);
  const mayReprint = !isPaperless && isOperationAllowed(capabilities, "reprint");
  const askToPrint = (printType: SpecialPrint, reason = "") =>
    openDialog({ name: "print", order, stationId, printType, reason });
  const printing = { icon: Printer, disabled: isUpdating || !actions.onPrintOrder };
  return (
    <>
      {queued.length > 0 && (
        <NextStepButton
          icon={Play}
          onClick={() => update(queued, "start")}
          disabled={isDisabled || isBlocked}
          title={isBlocked ? "Confirma todas las alertas de alergia antes de iniciar." : undefined}
        >
          Iniciar ticket
        </NextStepButton>
      )}
      {isAllPreparing && (
        <NextStepButton icon={CheckCheck} onClick={() => update(lines, "ready")} disabled={isDisabled}>
          Ticket listo
        </NextStepButton>
      )}
      {actions.onPrintOrder && !isPaperless && !isTakenOff && !isCanceled && (!isPrinted || mayReprint) && (
        <QuorviSecondaryButton
          {...printing}
          onClick={() =>
            isPrinted ? askToPrint("reprint") : actions.onPrintOrder?.(order, stationId, "", { printType: "initial" })
          }
        >
          {isPrinted ? "Reimprimir" : "Imprimir"} {stationId === "all" ? "comanda" : "estación"}
        </QuorviSecondaryButton>
      )}
      {mayReprint && order.lastCorrection && (
        <QuorviSecondaryButton {...printing} onClick={() => askToPrint("change", order.lastCorrection?.reason)}>
          Imprimir cambio
        </QuorviSecondaryButton>
      )}
      {mayReprint && isCanceled && (
        <QuorviSecondaryButton {...printing} onClick={() => askToPrint("cancellation", order.cancelReason)}>
          Imprimir anulación
        </QuorviSecondaryButton>
      )}
    </>
  );
}
