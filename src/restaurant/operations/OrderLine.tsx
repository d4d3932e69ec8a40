import { TriangleAlert } from "lucide-react";
import { memo } from "react";
import { hasSameContent } from "../../core/rules/fingerprint";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { describeCombo, type KitchenLine, type KitchenState, kitchenLineStatusLabels } from "../kitchen/kitchenLines";
import type { CardPartProps } from "./boardView";
import { KitchenLineContent } from "./kitchen/KitchenLineContent";
import { LineProgress } from "./kitchen/LineProgress";

interface OrderLineProps extends CardPartProps {
  line: KitchenLine;
}

/** A dish of an order, and what to mind about it. */
export const OrderLine = memo(function OrderLine(props: OrderLineProps) {
  const { line, view, order } = props;
  const isKitchen = view.area === "kitchen";
  const { status } = line.kitchen;
  if (!view.advancedOperationsEnabled) {
    return (
      <li>
        <Dish line={line} isLarge={isKitchen} />
        <AllergyAlert line={line} />
      </li>
    );
  }
  // Elsewhere somebody only wants to know how far it is, or what to do about a dish that can't be had.
  const isFollowed = !isVoided(order) && (isKitchen || status === "missing");
  const dish = (
    <>
      <div className="flex items-start justify-between gap-2">
        <Dish line={line} isLarge={isKitchen} />
        {!isFollowed && (
          <QuorviStatusBadge
            tone={status === "ready" ? "success" : "neutral"}
            label={kitchenLineStatusLabels[status]}
            className="shrink-0"
          />
        )}
      </div>
      {!isFollowed && !isVoided(order) && <LineProgress line={line} />}
      <AllergyAlert line={line} confirmation={line.kitchen} />
    </>
  );
  return <li>{isFollowed ? <KitchenLineContent {...props}>{dish}</KitchenLineContent> : dish}</li>;
}, isSameLine);

/** Whether the order was voided, so that nobody cooks it. */
const isVoided = ({ restaurantStatus }: CardPartProps["order"]) => restaurantStatus === "canceled";

/**
 * Whether the line looks the same. Of its order it only needs to know which one it is, so that starting one dish
 * doesn't draw the others anew.
 */
function isSameLine(before: OrderLineProps, now: OrderLineProps): boolean {
  return (
    before.order.id === now.order.id &&
    isVoided(before.order) === isVoided(now.order) &&
    before.view === now.view &&
    before.isUpdating === now.isUpdating &&
    hasSameContent(before.line, now.line)
  );
}

function Dish({ line, isLarge }: { line: KitchenLine; isLarge: boolean }) {
  const combo = describeCombo(line);
  return (
    <div className={`min-w-0 ${isLarge ? "text-input" : ""}`}>
      <p className={`font-semibold ${isLarge ? "text-title" : "text-input"}`}>
        <span className="tabular-nums">{line.quantity}</span> × {line.name || "Artículo"}
      </p>
      {line.variantName && <p>{line.variantName}</p>}
      {combo && <p>{combo}</p>}
      {line.addonNames.length > 0 && <p>Modificadores: {line.addonNames.join(", ")}</p>}
    </div>
  );
}

interface AllergyAlertProps {
  line: KitchenLine;
  /** The confirmation, in restaurants that follow the kitchen line by line. */
  confirmation?: Pick<KitchenState, "allergyAcknowledgedAt" | "allergyAcknowledgedByProfileName">;
}

function AllergyAlert({ line: { allergens, allergyNote }, confirmation }: AllergyAlertProps) {
  if (!allergens.length && !allergyNote) return null;
  const confirmedBy = confirmation?.allergyAcknowledgedByProfileName;
  return (
    <div className="mt-1 flex gap-2 rounded-control bg-bad-ground px-3 py-2 text-bad">
      <TriangleAlert size={20} aria-hidden className="shrink-0" />
      <p>
        <span className="block font-bold text-input">
          ALERGIA: {[...allergens, allergyNote].filter(Boolean).join(" · ")}
        </span>
        {confirmation?.allergyAcknowledgedAt
          ? `Confirmada${confirmedBy && ` por ${confirmedBy}`}`
          : "Confirmación obligatoria antes de preparar"}
      </p>
    </div>
  );
}
