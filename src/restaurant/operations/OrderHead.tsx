import { Clock } from "lucide-react";
import { formatMoney } from "../../core/rules/money";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { awaitsTransfer } from "../account/paymentWords";
import { isRestaurantOrderPaid, restaurantOrderStatusLabels } from "../orders/orderContract";
import type { CardPartProps } from "./boardView";
import { formatOperationTime, getOrderTitle, getOrderTone } from "./orderTexts";
import { getStatusActionLabel, listStatusActions } from "./statusActions";

const sourceBadges = {
  table: { label: "A mesa", tone: "info" },
  pickup: { label: "Para llevar", tone: "neutral" },
  delivery: { label: "Domicilio", tone: "violet" },
  unknown: undefined,
} as const;

/** For whom an order is, how far it has come and when it is wanted. */
export function OrderHead({ order, view, isUpdating }: CardPartProps) {
  const { restaurantStatus, restaurantSource } = order;
  const count = order.items.reduce((sum, { quantity }) => sum + quantity, 0);
  const source = sourceBadges[restaurantSource];
  const scheduled = formatOperationTime(order.scheduledFor);
  const promised = formatOperationTime(order.restaurantPromisedAt);
  const waiting = restaurantStatus === "received" && "En cola";
  const time = scheduled || (promised ? `Promesa ${promised}` : waiting);
  return (
    <header className="flex flex-col gap-2">
      <div>
        <div className="flex flex-wrap items-baseline gap-x-3">
          <h3 className="min-w-0 grow basis-[6rem] font-bold text-amount">{getOrderTitle(order)}</h3>
          <p className="ml-auto shrink-0 font-semibold text-title tabular-nums">{formatMoney(order.total)}</p>
        </div>
        <div className="flex flex-wrap justify-between gap-x-3 text-muted">
          <p>
            Pedido {order.orderNumber || order.id} · {count} {count === 1 ? "artículo" : "artículos"}
          </p>
          {time && (
            <p className="flex items-center gap-1 tabular-nums">
              <Clock size={14} aria-hidden />
              {time}
            </p>
          )}
        </div>
      </div>
      <div className="flex flex-wrap gap-2">
        <QuorviStatusBadge
          tone={getOrderTone(restaurantStatus)}
          label={restaurantOrderStatusLabels[restaurantStatus]}
          className="font-semibold text-input"
        />
        {source && <QuorviStatusBadge {...source} />}
        {scheduled && <QuorviStatusBadge tone="info" label="Programado" />}
        {isRestaurantOrderPaid(order) && view.area !== "kitchen" && <QuorviStatusBadge tone="success" label="Pagado" />}
        {awaitsTransfer(order) && view.area !== "kitchen" && (
          <QuorviStatusBadge tone="warning" label="Espera transferencia" />
        )}
        {order.restaurantOfflinePending && <QuorviStatusBadge tone="warning" label="Pendiente de sincronizar" />}
        {listStatusActions(order, view).includes("canceled") && (
          // Far from the buttons that are pressed all evening.
          <button
            type="button"
            disabled={!view.actions.onStatusChange || isUpdating}
            onClick={() => view.openDialog({ name: "cancel", order })}
            className="-my-2 ml-auto min-h-11 rounded-control px-2 font-medium text-bad enabled:hover:underline disabled:opacity-40"
          >
            {getStatusActionLabel("canceled", order)}
          </button>
        )}
      </div>
    </header>
  );
}
