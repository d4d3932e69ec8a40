import { ScrollText } from "lucide-react";
import type { SectionProps } from "../storefrontProps";
import { listPremiumStorePolicies } from "../viewData/storeContents";
import { SectionHeading, StoreCard, StoreSection } from "./StoreSection";
import { chooseWords } from "./sectionWords";

/** On what terms the store sells. */
export function PremiumPoliciesSection({ settings, store }: SectionProps<"policies">) {
  const { theme, restaurantMode } = store;
  const policies = listPremiumStorePolicies(store.config);
  const words = chooseWords("policies", settings, {
    eyebrow: "Politicas",
    title: restaurantMode ? "Condiciones del pedido" : "Condiciones de compra",
  });
  if (policies.length === 0 && !words.areTyped) return null;
  return (
    <StoreSection theme={theme} id="premium-policies" data-premium-section="policies">
      <StoreCard theme={theme} className="p-5 sm:p-8 lg:p-10">
        <ScrollText size={28} strokeWidth={1.7} aria-hidden className="mb-4 text-(--section-mark)" />
        <SectionHeading theme={theme} {...words} />
        <dl className="premium-columns grid gap-x-10 gap-y-7 md:grid-cols-2">
          {policies.map(({ id, title, text }) => (
            <div key={id} className="min-w-0">
              <dt className="font-semibold text-input">{title}</dt>
              <dd className="mt-1.5 whitespace-pre-line text-current/80 leading-relaxed">{text}</dd>
            </div>
          ))}
        </dl>
      </StoreCard>
    </StoreSection>
  );
}
