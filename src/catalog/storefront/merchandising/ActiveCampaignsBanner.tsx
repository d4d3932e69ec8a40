/*
 * Turns the campaigns it receives into a row of small cards, each with an icon, a name and a line
 * about the discount. It doesn't check dates or whether a campaign is running, so the caller must
 * pass only those that buyers should see. An empty or absent list draws nothing.
 */
import { BadgePercent, type LucideIcon, Tag, TicketPercent } from "lucide-react";
import type { PromotionCampaign } from "../../../pos/promotions/promotionCampaigns";

type ShownCampaign = Pick<PromotionCampaign, "id" | "name" | "type" | "percentage" | "requiresCode">;

interface ActiveCampaignsBannerProps {
  campaigns?: readonly ShownCampaign[];
  className?: string;
}

/** Lists the store's present discounts. */
export function ActiveCampaignsBanner({ campaigns = [], className = "" }: ActiveCampaignsBannerProps) {
  if (campaigns.length === 0) return null;
  return (
    <ul aria-label="Campañas activas" className={`sideways-row to-page-edge flex gap-2 ${className}`}>
      {campaigns.map((campaign) => {
        const Icon = chooseIcon(campaign);
        return (
          <li
            key={campaign.id}
            className="flex max-w-[85%] shrink-0 items-center gap-2.5 rounded-card border border-line bg-surface py-2 pr-4 pl-2.5 text-ink"
          >
            <span className="grid size-8 shrink-0 place-items-center rounded-control bg-good-ground text-good">
              <Icon size={18} strokeWidth={1.9} aria-hidden />
            </span>
            <span className="min-w-0">
              <span className="block truncate font-semibold">{campaign.name}</span>
              <span className="block text-caption text-muted">{describeCampaign(campaign)}</span>
            </span>
          </li>
        );
      })}
    </ul>
  );
}

/**
 * The need for a code outweighs the type: a fixed-price campaign with a code gets the ticket, not
 * the tag.
 */
function chooseIcon({ type, requiresCode }: ShownCampaign): LucideIcon {
  if (requiresCode) return TicketPercent;
  return type === "fixed_price" ? Tag : BadgePercent;
}

/**
 * A percentage of 15 with a code gives "15% de descuento con código de oferta". The percentage is
 * read for every type other than fixed_price.
 */
function describeCampaign({ type, percentage, requiresCode }: ShownCampaign): string {
  const discount =
    type === "fixed_price" ? "Precios especiales en productos seleccionados" : `${percentage}% de descuento`;
  return requiresCode ? `${discount} con código de oferta` : discount;
}
