/*
 * Draws one campaign as a list item: a summary that opens it for editing when pressed, and below
 * it the buttons to edit, pause or resume, and delete. The campaign comes in as props and every
 * press goes out through a callback, so the card shows a new status only once the parent hands it
 * one. The only state kept here is whether the delete button has been pressed once.
 */
import { Pause, Pencil, Play, Trash2, X } from "lucide-react";
import { useState } from "react";
import { formatMoney } from "../../core/rules/money";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import type { CampaignCategory, CampaignProducts } from "./campaignProducts";
import type { PromotionCampaign } from "./promotionCampaigns";

interface CampaignCardProps {
  campaign: PromotionCampaign;
  products: CampaignProducts;
  categories: readonly CampaignCategory[];
  onEdit: () => void;
  onToggle: () => void;
  onDelete: () => void;
}

/** A summary of a campaign. */
export function CampaignCard({ campaign, products, categories, onEdit, onToggle, onDelete }: CampaignCardProps) {
  const { name, code, requiresCode, type, status, minimumSubtotal } = campaign;
  const isActive = status === "active";
  const toggleLabel = isActive ? "Pausar" : "Activar";
  return (
    <li className="rounded-card border border-line p-3">
      <button type="button" onClick={onEdit} className="flex w-full flex-col items-start gap-2 text-left">
        <span className="flex flex-wrap gap-1.5">
          <QuorviStatusBadge tone={isActive ? "success" : "neutral"} label={isActive ? "Activa" : "Pausada"} />
          <QuorviStatusBadge label={type === "fixed_price" ? "Precio por producto" : "Porcentaje"} />
          {requiresCode && <QuorviStatusBadge label={`Código ${code}`} />}
        </span>
        <span className="w-full font-semibold">{name}</span>
        <span className="w-full text-muted text-small tabular-nums">
          {describeCampaign(campaign, products, categories)} |{" "}
          <span className="whitespace-nowrap">{formatPromotionCampaignPeriod(campaign)}</span>
        </span>
        {minimumSubtotal > 0 && (
          <span className="text-muted text-small tabular-nums">Compra mínima: {formatMoney(minimumSubtotal)}</span>
        )}
      </button>
      <div className="mt-2 flex justify-end gap-2">
        <QuorviSecondaryButton icon={Pencil} aria-label={`Editar ${name}`} onClick={onEdit} className="w-11 px-0" />
        <QuorviSecondaryButton
          icon={isActive ? Pause : Play}
          title={toggleLabel}
          aria-label={`${toggleLabel} campaña`}
          onClick={onToggle}
          className="w-11 px-0"
        />
        <DeleteButtons name={name} onDelete={onDelete} />
      </div>
    </li>
  );
}

/** Deleting takes a second press, elsewhere: where the first one was, it is taken back. */
function DeleteButtons({ name, onDelete }: { name: string; onDelete: () => void }) {
  const [isArmed, setIsArmed] = useState(false);
  if (!isArmed) {
    return (
      <QuorviSecondaryButton
        icon={Trash2}
        title="Borrar"
        aria-label={`Borrar ${name}`}
        onClick={() => setIsArmed(true)}
        className="w-11 px-0"
      />
    );
  }
  // The row is aligned to its end and the buttons are equally wide, so the last one lies where the
  // bin was. A hasty double press therefore lands on cancel; with the two swapped, it would
  // delete.
  return (
    <>
      <QuorviPrimaryButton
        icon={Trash2}
        aria-label="Confirmar borrado"
        onClick={() => {
          // Disarmed as well, so that a card which is still there afterwards shows the plain bin
          // again and not a waiting confirmation.
          setIsArmed(false);
          onDelete();
        }}
        className="w-11 bg-bad px-0"
      />
      <QuorviSecondaryButton
        icon={X}
        aria-label="Cancelar borrado"
        onClick={() => setIsArmed(false)}
        className="w-11 px-0"
      />
    </>
  );
}

function describeCampaign(
  campaign: PromotionCampaign,
  products: CampaignProducts,
  categories: readonly CampaignCategory[],
): string {
  const { type, scope, percentage, productIds, categoryId } = campaign;
  // Ids without a product in the map are left out, so the count can be lower than the number of
  // stored ids: three ids, one of them unknown, give 2.
  const count = productIds.filter((id) => products.has(id)).length;
  const what = type === "fixed_price" ? `${count} precios puntuales` : `${percentage}%`;
  // All three texts are built before the scope picks one, so the category is looked up for every
  // campaign and needs a fallback where none matches.
  const where = {
    all: "Todos los productos",
    products: `${count} productos`,
    category: categories.find(({ id }) => id === categoryId)?.name ?? "Una categoría",
  }[scope];
  return `${what} | ${where}`;
}

/**
 * Puts the dates in as they are stored. A missing one leaves that side open: a start alone reads
 * "Desde", an end alone "Hasta".
 */
function formatPromotionCampaignPeriod({ startsAt, endsAt }: PromotionCampaign): string {
  if (startsAt && endsAt) return `${startsAt} a ${endsAt}`;
  if (startsAt) return `Desde ${startsAt}`;
  return endsAt ? `Hasta ${endsAt}` : "Sin fecha límite";
}
