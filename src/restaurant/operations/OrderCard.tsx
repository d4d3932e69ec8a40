import { TriangleAlert } from "lucide-react";
import { memo, useEffect, useRef } from "react";
import { describeAllergens, getOrderKitchenLines } from "../orders/restaurantOrder";
import type { CardPartProps } from "./boardView";
import { CorrectionNote } from "./kitchen/CorrectionNote";
import { HeldCourses } from "./kitchen/HeldCourses";
import { OrderFooter } from "./OrderFooter";
import { OrderHead } from "./OrderHead";
import { OrderLine } from "./OrderLine";
import { getOrderTitle } from "./orderTexts";

interface OrderCardProps extends CardPartProps {
  /** True if somebody asked for this order. */
  isFocused: boolean;
  /** True if the card has to come into view, and to report it. */
  isSought: boolean;
  onFound: () => void;
}

const MOST_LINES = 120;

/** An order, as far as the area has to do with it. It is drawn anew only with a change of its own. */
export const OrderCard = memo(function OrderCard(props: OrderCardProps) {
  const { order, view, isUpdating, ...focus } = props;
  const card = useFoundCard(focus);
  const isFollowed = view.area === "kitchen" && view.advancedOperationsEnabled;
  const lines = getOrderKitchenLines(order, isFollowed ? view.stationId : "all").slice(0, MOST_LINES);
  const part = { order, view, isUpdating };
  return (
    <article
      ref={card}
      tabIndex={-1}
      aria-label={getOrderTitle(order)}
      aria-current={focus.isFocused || undefined}
      data-restaurant-order-id={order.id || order.orderNumber}
      className={`flex scroll-mt-36 flex-col gap-3 rounded-card border p-3 sm:p-4 ${chooseLook(props)}`}
    >
      <OrderHead {...part} />
      <DinerAllergens order={order} />
      {order.orderNote && (
        <p className="whitespace-pre-line rounded-control bg-warn-ground px-3 py-2 font-medium text-input text-warn">
          Nota: {order.orderNote}
        </p>
      )}
      {view.area === "kitchen" && <CorrectionNote order={order} />}
      <ul className="flex flex-col gap-2">
        {lines.map((line) => (
          <OrderLine key={`${line.productId || line.lineId || line.name}-${line.lineIndex}`} {...part} line={line} />
        ))}
      </ul>
      {view.area === "kitchen" && order.restaurantStatus !== "canceled" && <HeldCourses {...part} lines={lines} />}
      <OrderFooter {...part} lines={lines} />
    </article>
  );
});

/** Allergens count for the whole order, since nobody knows which dish the diner will eat from. */
function DinerAllergens({ order: { declaredAllergens } }: Pick<CardPartProps, "order">) {
  if (declaredAllergens.length === 0) return null;
  return (
    <p className="flex items-center gap-2 rounded-control bg-bad-ground px-3 py-2 font-bold text-bad text-input">
      <TriangleAlert size={20} aria-hidden className="shrink-0" />
      {describeAllergens(declaredAllergens)}
    </p>
  );
}

/**
 * The card's look. Dishes that wait to be taken away are seen from across the room, and the kitchen is done with them.
 */
function chooseLook({ order, view, isFocused }: OrderCardProps): string {
  const isWaiting = order.restaurantStatus === "ready" && view.area !== "kitchen";
  const ground = isWaiting ? "bg-good-ground" : "bg-surface";
  if (isFocused) return `${ground} border-ink outline-2 outline-ink`;
  return `${ground} ${isWaiting ? "border-good" : "border-line"}`;
}

/** Scrolls to the card once, on the frame after it was drawn, and has the keyboard go on from there. */
function useFoundCard({ isSought, onFound }: Pick<OrderCardProps, "isSought" | "onFound">) {
  const card = useRef<HTMLElement>(null);
  useEffect(() => {
    if (!isSought) return undefined;
    const frame = requestAnimationFrame(() => {
      // Of a card that is higher than the screen, the upper part is shown, which says whose order it is.
      const isHigh = (card.current?.offsetHeight ?? 0) > window.innerHeight / 2;
      card.current?.scrollIntoView({ behavior: "smooth", block: isHigh ? "start" : "center" });
      card.current?.focus({ preventScroll: true });
      onFound();
    });
    return () => cancelAnimationFrame(frame);
  }, [isSought, onFound]);
  return card;
}
