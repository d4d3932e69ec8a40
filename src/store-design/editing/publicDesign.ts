import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { normalizePremiumBuilder } from "../builderDocument";
import { hidePremiumPrivateParts } from "../publicBuilder";
import type { PremiumStoreConfig } from "../storeConfig";
import { packPremiumBuilder } from "../storedDesign";

/** What the designer changes besides the pages. Colours, cover and search texts go public with them, and not earlier. */
const DESIGNED_PARTS = [
  ...["brand", "hero", "sections", "testimonials", "policies"],
  ...["location", "social", "seo", "publicOrdering"],
];

/** Of the whole, what buyers may read. A part that the store never had stays empty: it comes from the store's record. */
function copyPublicDesign(config: Fields, store: Fields): string {
  const parts = DESIGNED_PARTS.map((name) => [name, config[name] ?? null]);
  const builder = config.builder && hidePremiumPrivateParts(normalizePremiumBuilder(config.builder, config, store));
  return JSON.stringify({ ...Object.fromEntries(parts), builder: builder || null });
}

/**
 * What the settings keep, in the form that the cloud takes, of a design that comes from the designer. Only one that was
 * published there just now reaches buyers: with any other, the last published one stays beside it.
 */
export function keepPublicPremiumDesign(next: PremiumStoreConfig, stored: unknown, store: Fields): Fields {
  const before = toFields(stored);
  const { version } = toFields(toFields(before.builder).publish);
  const { builder } = next;
  // Each publication has a version of its own. Older documents have none, and weren't published just now.
  const isPublication = builder?.publish.status === "published" && builder.publish.version !== toText(version);
  if (builder && isPublication) {
    return { ...next, builder: packPremiumBuilder(builder), publishedDesign: copyPublicDesign(next, store) };
  }
  const { publishedDesign } = before;
  const draft = builder && { ...builder, publish: { ...builder.publish, status: "draft" as const } };
  return {
    ...next,
    builder: draft && packPremiumBuilder(draft),
    publishedDesign: typeof publishedDesign === "string" ? publishedDesign : copyPublicDesign(before, store),
  };
}
