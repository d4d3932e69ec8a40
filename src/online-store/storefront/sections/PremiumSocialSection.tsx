/*
 * Turns the social links in the store's config into a sideways row of cards that open in a new
 * tab. Without links nothing is drawn, not even the heading. The wording is fixed here and differs
 * only between restaurants and other stores, since the section takes no settings.
 */
import { ExternalLink } from "lucide-react";
import { SocialNetworkIcon } from "../../../catalog/storefront/merchandising/SocialNetworkIcon";
import { listPremiumStoreSocialLinks } from "../../../store-design/storeLinks";
import type { SectionProps } from "../storefrontProps";
import { ELSEWHERE } from "./StoreLink";
import { SectionHeading, StoreSection } from "./StoreSection";

/**
 * Links to the store's posts on social networks. They aren't embedded, since the networks' code would track visitors
 * here.
 */
export function PremiumSocialSection({ store }: Pick<SectionProps, "store">) {
  const { config, restaurantMode } = store;
  const links = listPremiumStoreSocialLinks(config);
  if (links.length === 0) return null;
  // The address serves as the key, so it has to differ between links, while a network may occur
  // more than once. The spread attributes open the new tab without telling the other site which
  // page the visitor came from, and without giving it a handle on this one.
  return (
    <StoreSection>
      <SectionHeading
        eyebrow="Social"
        title={restaurantMode ? "Lo último del restaurante" : "Lo ultimo de la tienda"}
        text={
          restaurantMode
            ? "Contenido público configurado manualmente por el restaurante."
            : "Contenido publico configurado manualmente por la tienda."
        }
      />
      <ul className="sideways-row -mx-4 flex gap-3 px-4 pb-2">
        {links.map(({ network, url }) => (
          <li key={url} className="shrink-0">
            <a
              href={url}
              {...ELSEWHERE}
              className="flex w-60 items-center gap-3 rounded-[max(8px,var(--premium-radius))] border border-current/20 p-4"
            >
              <span className="text-(--section-mark)">
                <SocialNetworkIcon network={network} />
              </span>
              <span className="min-w-0 flex-1">
                <span className="block font-semibold">{network}</span>
                <span className="block text-current/75 text-small">Abrir publicacion</span>
              </span>
              <ExternalLink size={16} aria-hidden className="shrink-0" />
            </a>
          </li>
        ))}
      </ul>
    </StoreSection>
  );
}
