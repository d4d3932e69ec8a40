import type { FeaturedProductsProps } from "../storefrontProps";
import { PremiumProductCard } from "./PremiumProductCard";

/** A shelf with the store's best. */
export function PremiumFeaturedProducts({ items, settings, ...shelf }: FeaturedProductsProps) {
  return (
    <section className="mx-auto max-w-[72rem] p-4">
      <h2 className="pb-3 font-bold text-xl">{settings.title}</h2>
      <div className="grid grid-cols-2 gap-3 md:grid-cols-4">
        {items.slice(0, settings.limit || undefined).map((item) => (
          <PremiumProductCard key={item.id} item={item} {...shelf} />
        ))}
      </div>
    </section>
  );
}
