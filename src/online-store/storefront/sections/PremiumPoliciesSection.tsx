/*
 * Shows the store's terms in one card: an icon, a heading, the policies as pairs of title and
 * text, and a link. The policies are read from the store's config, while the link's address and
 * its press handler come from the store's props.
 */
import { ScrollText } from "lucide-react";
import { use } from "react";
import { PremiumWarrantyLink } from "../footer/PremiumWarrantyLink";
import type { SectionProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { listPremiumStorePolicies } from "../viewData/storeContents";
import { SectionHeading, StoreCard, StoreSection } from "./StoreSection";
import { sectionLooks } from "./sectionLooks";
import { chooseWords } from "./sectionWords";

/** Shows the terms on which the store sells. */
export function PremiumPoliciesSection({ settings, store }: SectionProps<"policies">) {
  const { restaurantMode, policiesUrl, onOpenPolicies } = store;
  const policies = listPremiumStorePolicies(store.config);
  const words = chooseWords("policies", settings, {
    eyebrow: "Politicas",
    title: restaurantMode ? "Condiciones del pedido" : "Condiciones de compra",
  });
  const { isCentred } = sectionLooks[use(StoreLook).storefrontStyle];
  // An address for the link is enough to keep the section. A store without policies then gets the
  // card with its heading and the link, but no list.
  if (policies.length === 0 && !words.areTyped && !policiesUrl) return null;
  // The description list ties each title to its text for screen readers, and line breaks within a
  // text are kept. The list's lower margin applies only when something follows it, so the card has
  // no extra space at its end without the link.
  return (
    <StoreSection id="premium-policies" data-premium-section="policies">
      <StoreCard className="p-5 sm:p-8 lg:p-10">
        <ScrollText
          size={28}
          strokeWidth={1.7}
          aria-hidden
          className={`mb-4 text-(--section-mark) ${isCentred ? "mx-auto" : ""}`}
        />
        <SectionHeading {...words} />
        {policies.length > 0 && (
          <dl className="premium-columns not-last:mb-5 grid gap-x-10 gap-y-7 md:grid-cols-2">
            {policies.map(({ id, title, text }) => (
              <div key={id} className="min-w-0">
                <dt className="font-semibold text-input">{title}</dt>
                <dd className="mt-1.5 whitespace-pre-line text-current/80 leading-relaxed">{text}</dd>
              </div>
            ))}
          </dl>
        )}
        <PremiumWarrantyLink
          href={policiesUrl}
          onOpen={onOpenPolicies}
          className={`-mb-2 flex min-h-11 w-fit items-center font-semibold underline underline-offset-4 ${isCentred ? "mx-auto" : ""}`}
        />
      </StoreCard>
    </StoreSection>
  );
}
