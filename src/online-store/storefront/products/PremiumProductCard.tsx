import { PublicDiscountPrice } from "../../../catalog/storefront/merchandising/PublicDiscountPrice";
import { useCardPrice } from "../../../catalog/storefront/merchandising/useCardPrice";
import { ProductLink } from "../../../catalog/storefront/products/ProductLink";
import type { ProductCardProps } from "../storefrontProps";

export function PremiumProductCard({ item, getProductUrl, onOpenProduct }: ProductCardProps) {
  const { currentLabel, regularLabel } = useCardPrice(item);
  return (
    <article className="flex flex-col gap-1 border border-gray-200 p-3">
      <ProductLink productUrl={getProductUrl(item)} open={() => onOpenProduct(item)} className="font-semibold">
        {item.name}
      </ProductLink>
      {regularLabel ? <PublicDiscountPrice currentLabel={currentLabel} regularLabel={regularLabel} /> : currentLabel}
    </article>
  );
}
