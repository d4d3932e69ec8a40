import type { ReactNode } from "react";
import { MarkedPhoto } from "../../../catalog/photos/MarkedPhoto";
import { PublicOfferBadge } from "../../../catalog/storefront/merchandising/PublicOfferBadge";
import { isCatalogItemSoldOut } from "../../../catalog/storefront/products/productState";
import type { ProductCardProps } from "../storefrontProps";
import type { PremiumProductBadge } from "../viewData/shownProducts";
import { listCardBadges } from "./productFacts";

const premiumBadgeToneClasses: Record<PremiumProductBadge["tone"], string> = {
  dark: "bg-black text-white",
  green: "bg-good-ground text-good",
  amber: "bg-warn-ground text-warn",
  blue: "bg-info-ground text-info",
  muted: "bg-gray-200 text-gray-950",
};

interface CardPhotoProps extends ProductCardProps {
  /** The discount of an offer; empty without one. */
  offerBadge: string;
  className: string;
  /** What is drawn over the photo's lower corner. */
  children?: ReactNode;
}

/** The product's photo, as large as its card allows. A press on it opens the product. */
export function CardPhoto({ item, offerBadge, className, children, ...card }: CardPhotoProps) {
  const { layout, priority, restaurantMode, watermarkSettings, onOpenProduct } = card;
  const badges = listCardBadges(item, offerBadge ? 1 : 2, restaurantMode);
  return (
    <div className="relative shrink-0">
      {/* Skipped by the keyboard, since the name beside it opens the same product. */}
      <button type="button" tabIndex={-1} aria-hidden onClick={() => onOpenProduct(item)} className="block w-full">
        <MarkedPhoto
          src={item.thumbnail || item.image}
          priority={priority}
          watermarkSettings={watermarkSettings}
          variant={layout === "list" ? "compact" : "default"}
          className={className}
          photoClassName={isCatalogItemSoldOut(item) ? "opacity-50 grayscale" : ""}
        />
      </button>
      <div className="pointer-events-none absolute inset-2 flex flex-col items-start gap-1 font-semibold text-caption">
        {offerBadge && <PublicOfferBadge className="max-w-full truncate">{offerBadge}</PublicOfferBadge>}
        {badges.map(({ id, label, tone }) => (
          <span key={id} className={`max-w-full truncate rounded-full px-2 py-0.5 ${premiumBadgeToneClasses[tone]}`}>
            {label}
          </span>
        ))}
        {children}
      </div>
    </div>
  );
}
