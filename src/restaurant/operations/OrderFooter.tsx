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
import type { RestaurantOrderStatus } from "../orders/orderContract";
import { isOperationAllowed } from "../staff/operationCapabilities";
import type { CardPartProps } from "./boardView";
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

/** What can be done with an order here. What comes next is the largest, and what takes it away stands far from it. */
export function OrderFooter(props: OrderFooterProps) {
  const { order, view, lines } = props;
  const footer = useSteadyPlace<HTMLElement>(
    [order.restaurantStatus, ...lines.map(({ kitchen }) => kitchen.status)].join(),
  );
  const isFollowed = view.area === "kitchen" && view.advancedOperationsEnabled;
  const targets = listStatusActions(order, view).filter((target) => target !== "canceled");
  const isSent = isSentFromHere(order, view);
  const isPaid = isPaidHere(view);
  const needsCorrection =
    lines.some(({ kitchen }) => kitchen.status === "missing") && !isOperationAllowed(view.capabilities, "correct");
  const isPaymentNext = isPaid && isToBePaid(order);
  if (!isFollowed && !isSent && !isPaid && targets.length === 0) return null;
  return (
    <footer ref={footer} className="mt-auto flex flex-col gap-2">
      <div className="flex flex-wrap items-stretch justify-end gap-2">
        {isSent && <CourierButton {...props} isNext={targets[0] === "dispatched" && !getCourierName(order)} />}
        {isPaid && <AccountButton {...props} isNext={isPaymentNext} />}
        {isFollowed && <TicketButtons {...props} />}
        {targets.map((target, place) => (
          <MoveButton key={target} {...props} target={target} isNext={place === 0 && !isPaymentNext} />
        ))}
      </div>
      {targets.includes("ready") && !areLinesComplete(order, view) && (
        <p role="alert" className="text-muted">
          Resuelve todas las líneas antes de terminar la orden.
          {needsCorrection && " El plato faltante lo retira un administrador, o quien autoriza correcciones."}
        </p>
      )}
    </footer>
  );
}

/** Also for an order that is paid: a payment can be undone there. */
function AccountButton({ order, view, isUpdating, isNext }: CourierButtonProps) {
  const Button = isNext ? NextStepButton : QuorviSecondaryButton;
  return (
    <Button
      icon={ReceiptText}
      title={view.isOnline ? undefined : "Los cobros requieren conexión."}
      disabled={!view.isOnline || isUpdating}
      onClick={() => view.openDialog({ name: "account", order })}
    >
      Cuenta · {formatMoney(order.account?.balanceDue ?? order.balanceDue ?? order.total)}
    </Button>
  );
}

interface CourierButtonProps extends CardPartProps {
  isNext: boolean;
}

function CourierButton({ order, view, isUpdating, isNext }: CourierButtonProps) {
  const Button = isNext ? NextStepButton : QuorviSecondaryButton;
  return (
    <Button
      icon={Bike}
      title={view.isOnline ? undefined : "La asignación requiere conexión."}
      disabled={!view.isOnline || isUpdating}
      onClick={() => view.openDialog({ name: "courier", order })}
    >
      {getCourierName(order) || "Gestionar domicilio"}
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
