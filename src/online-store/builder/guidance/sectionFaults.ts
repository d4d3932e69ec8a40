import type { StorefrontCatalog } from "../../../catalog/snapshot/storefrontCatalog";
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import { getPremiumSectionLabel, type PremiumBuilderSection } from "../../../store-design/builderSection";
import { LONGEST_CODE } from "../../../store-design/customCode";
import { isPremiumHrefLost } from "../../../store-design/navigation";
import { sanitizePremiumPublicHref } from "../../../store-design/publicBuilder";
import { selectPremiumCollectionProducts } from "../../storefront/viewData/shownProducts";
import {
  atSection,
  type DesignedStore,
  describeDesignedSite,
  isProductSection,
  type PremiumGuidancePlace,
} from "./designedSite";

/**
 * Says what visitors won't see as the owner wrote it. Whether a linked page exists can only be checked when the whole
 * document is given.
 */
export function findPremiumSectionFault(
  { type, settings }: PremiumBuilderSection,
  builder?: PremiumBuilder,
): string | undefined {
  if ((type === "button" || type === "link") && !sanitizePremiumPublicHref(settings.href)) {
    return "El enlace no se publicara hasta tener un destino HTTPS o un ancla valida.";
  }
  if ((type === "button" || type === "link") && builder && isPremiumHrefLost(builder, settings.href)) {
    return "Ninguna página visible de la tienda tiene esa dirección.";
  }
  if (type === "programmableWidget" && settings.code.length >= LONGEST_CODE) {
    return "La función se cortó en 24.000 caracteres. Acórtala para que funcione completa.";
  }
  return undefined;
}

interface PremiumSectionFault {
  id: string;
  label: string;
  place: PremiumGuidancePlace;
}

/**
 * Lists the faults that buyers would notice on the visible pages, such as a button that leads nowhere or a shelf
 * without products.
 */
export function listPremiumSectionFaults({ builder, catalog }: Pick<DesignedStore, "builder" | "catalog">) {
  const site = describeDesignedSite(builder);
  const isEmptyShelf = findEmptyShelves(catalog);
  return site.sections.flatMap((section): PremiumSectionFault[] => {
    const fault =
      findPremiumSectionFault(section, builder) ?? (isEmptyShelf(section) ? "No tiene productos que mostrar." : "");
    if (!fault) return [];
    const place = { panelId: "design" as const, pageId: "", targetId: "", ...atSection(site, section) };
    return [{ id: section.id, label: `${getPremiumSectionLabel(section)}: ${fault}`, place }];
  });
}

/** Cached, so that a section is only checked again when it or the products change. */
const findEmptyShelves = rememberPerRecord((catalog: StorefrontCatalog) =>
  rememberPerRecord(
    (section: PremiumBuilderSection) =>
      catalog.items.length > 0 &&
      isProductSection(section) &&
      selectPremiumCollectionProducts(catalog.items, section.settings, []).length === 0,
  ),
);
