import {
  Ban,
  Bike,
  ChefHat,
  CircleCheckBig,
  HandPlatter,
  Hourglass,
  type LucideIcon,
  PackageCheck,
  ReceiptText,
  RotateCcw,
  Truck,
  Wallet,
} from "lucide-react";
import { formatMoney } from "../../core/rules/money";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import type { KitchenLine } from "../kitchen/kitchenLines";
import { isOrderDueForKitchen } from "../kitchen/release";
import type { RestaurantOrderStatus } from "../orders/orderContract";
import { mayMoveRestaurantOrder } from "../orders/orderMoves";
import { mayRemoveMissingDish } from "../staff/operationCapabilities";
import { type CardPartProps, useBoardTime } from "./boardView";
import { TicketButtons } from "./kitchen/TicketButtons";
import { NextStepButton } from "./NextStepButton";
import {
  areLinesComplete,
  findMoveObstacle,
  getCourierName,
  getStatusActionLabel,
  isPaidHere,
  isSentFromHere,
  isToBePaid,
  listStatusActions,
} from "./statusActions";
import { useSteadyPlace } from "./useSteadyPlace";

interface OrderFooterProps extends CardPartProps {
  lines: readonly KitchenLine[];
}

/**
 * What can be done with an order here. The next step is the largest button, and the one that takes the order away
 * stands far from it.
 */
export function OrderFooter(props: OrderFooterProps) {
  const { order, view, lines } = props;
  const footer = useSteadyPlace<HTMLElement>(
    [order.restaurantStatus, ...lines.map(({ kitchen }) => kitchen.status)].join(),
  );
  const isFollowed = view.area === "kitchen" && view.advancedOperationsEnabled;
  const targets = listStatusActions(order, view).filter((target) => target !== "canceled");
  const isSent = isSentFromHere(order, view);
  const courierName = getCourierName(order);
  const isPaid = isPaidHere(view);
  const needsCorrection =
    lines.some(({ kitchen }) => kitchen.status === "missing") && !mayRemoveMissingDish(view.capabilities);
  const isPaymentNext = isPaid && isToBePaid(order);
  const isForLater = order.scheduledFor !== "" && order.restaurantStatus === "received" && view.area !== "kitchen";
  if (!isFollowed && !isSent && !isPaid && !isForLater && targets.length === 0) return null;
  return (
    <footer ref={footer} className="mt-auto flex flex-col gap-2">
      <div className="flex flex-wrap items-stretch justify-end gap-2">
        {isSent && (
          <WindowButton
            {...props}
            name="courier"
            icon={Bike}
            offlineText="La asignación requiere conexión."
            isNext={targets[0] === "dispatched" && !courierName}
          >
            {courierName || "Gestionar domicilio"}
          </WindowButton>
        )}
        {isPaid && (
          // Shown for paid orders too, since a payment can be undone there.
          <WindowButton
            {...props}
            name="account"
            icon={ReceiptText}
            offlineText="Los cobros requieren conexión."
            isNext={isPaymentNext}
          >
            {`Cuenta · ${formatMoney(order.account?.balanceDue ?? order.balanceDue ?? order.total)}`}
          </WindowButton>
        )}
        {isFollowed && <TicketButtons {...props} />}
        {isForLater && <EarlyStart {...props} />}
        {targets.map((target, place) => (
          <MoveButton key={target} {...props} target={target} isNext={place === 0 && !isPaymentNext} />
        ))}
      </div>
      {targets.includes("ready") && !areLinesComplete(order, view) && (
        <p role="alert" className="text-muted">
          Resuelve todas las líneas antes de terminar la orden.
          {needsCorrection && " El plato faltante lo retira quien cobra la cuenta, o un administrador."}
        </p>
      )}
    </footer>
  );
}

/** Begins with an order for later, whose guest came early: the kitchen doesn't see it before its time. */
function EarlyStart(props: CardPartProps) {
  const { order, view } = props;
  const isDue = isOrderDueForKitchen(order, useBoardTime());
  if (isDue || !mayMoveRestaurantOrder(view.capabilities, "preparing", order.restaurantSource)) return null;
  return <MoveButton {...props} target="preparing" isNext={false} />;
}

interface WindowButtonProps extends CardPartProps {
  name: "courier" | "account";
  icon: LucideIcon;
  offlineText: string;
  isNext: boolean;
  children: string;
}

/** Opens a window that can do nothing without the cloud. */
function WindowButton({ order, view, isUpdating, name, icon, offlineText, isNext, children }: WindowButtonProps) {
  const Button = isNext ? NextStepButton : QuorviSecondaryButton;
  return (
    <Button
      icon={icon}
      title={view.isOnline ? undefined : offlineText}
      disabled={!view.isOnline || isUpdating}
      onClick={() => view.openDialog({ name, order })}
    >
      {children}
    </Button>
  );
}

const targetIcons: Record<RestaurantOrderStatus, LucideIcon> = {
  received: RotateCcw,
  preparing: ChefHat,
  ready: CircleCheckBig,
  served: HandPlatter,
  dispatched: Truck,
  delivered: PackageCheck,
  awaiting_payment: Hourglass,
  closed: Wallet,
  canceled: Ban,
};

interface MoveButtonProps extends CardPartProps {
  target: RestaurantOrderStatus;
  isNext: boolean;
}

function MoveButton({ order, view, isUpdating, target, isNext }: MoveButtonProps) {
  const { onStatusChange } = view.actions;
  const obstacle = findMoveObstacle(order, target, view);
  const Button = isNext && !obstacle ? NextStepButton : QuorviSecondaryButton;
  return (
    <Button
      icon={targetIcons[target]}
      title={obstacle || undefined}
      disabled={!onStatusChange || isUpdating || obstacle !== ""}
      onClick={() => {
        if (target === "received") return view.openDialog({ name: "reopen", order });
        return onStatusChange?.(order, target);
      }}
    >
      {getStatusActionLabel(target, order)}
    </Button>
  );
}
