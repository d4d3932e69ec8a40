import { TriangleAlert } from "lucide-react";
import type { KitchenLine } from "../kitchen/kitchenLines";
import type { CardPartProps } from "./boardView";
import { KitchenLineContent } from "./kitchen/KitchenLineContent";

interface OrderLineProps extends CardPartProps {
  line: KitchenLine;
}

/** A dish of an order, and what to mind about it. */
export function OrderLine(props: OrderLineProps) {
  const { line, view } = props;
  const isCooked = view.area === "kitchen";
  const dish = (
    <div>
      <p className={`font-semibold ${isCooked ? "text-title" : "text-input"}`}>
        <span className="tabular-nums">{line.quantity}</span> × {line.name || "Artículo"}
      </p>
      {line.variantName && <p className={isCooked ? "text-input" : ""}>{line.variantName}</p>}
      {line.addonNames.length > 0 && (
        <p className={isCooked ? "text-input" : ""}>Modificadores: {line.addonNames.join(", ")}</p>
      )}
      <AllergyAlert line={line} isFollowed={view.advancedOperationsEnabled} />
    </div>
  );
  return <li>{view.advancedOperationsEnabled ? <KitchenLineContent {...props}>{dish}</KitchenLineContent> : dish}</li>;
}

function AllergyAlert({ line, isFollowed }: { line: KitchenLine; isFollowed: boolean }) {
  const { allergens, allergyNote, kitchen } = line;
  if (!allergens.length && !allergyNote) return null;
  const confirmedBy = kitchen.allergyAcknowledgedByProfileName;
  return (
    <div className="mt-1 flex gap-2 rounded-control bg-bad-ground px-3 py-2 text-bad">
      <TriangleAlert size={20} aria-hidden className="shrink-0" />
      <p>
        <span className="block font-bold text-input">
          ALERGIA: {[...allergens, allergyNote].filter(Boolean).join(" · ")}
        </span>
        {isFollowed && kitchen.allergyAcknowledgedAt
          ? `Confirmada${confirmedBy && ` por ${confirmedBy}`}`
          : "Confirmación obligatoria antes de preparar"}
      </p>
    </div>
  );
}
