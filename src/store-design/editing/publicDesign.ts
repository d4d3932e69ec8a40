import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { normalizePremiumBuilder } from "../builderDocument";
import { hidePremiumPrivateParts } from "../publicBuilder";
import type { PremiumStoreConfig } from "../storeConfig";
import { packPremiumBuilder } from "../storedDesign";

/** What the designer changes besides the pages. These parts are published together with the pages, and not earlier. */
const DESIGNED_PARTS = [
  ...["brand", "hero", "sections", "testimonials", "policies"],
  ...["location", "social", "seo", "publicOrdering"],
];

/**
 * Copies the parts that buyers may read. Those that the store never had stay empty, since they are taken from the
 * store's record.
 */
function copyPublicDesign(config: Fields, store: Fields): string {
  const parts = DESIGNED_PARTS.map((name) => [name, config[name] ?? null]);
  const builder = config.builder && hidePremiumPrivateParts(normalizePremiumBuilder(config.builder, config, store));
  return JSON.stringify({ ...Object.fromEntries(parts), builder: builder || null });
}

/**
 * Returns the configuration with a new design, in the form that the cloud accepts. Only a design that was just
 * published reaches buyers. Otherwise the last published one is kept beside the draft.
 */
export function keepPublicPremiumDesign(next: PremiumStoreConfig, stored: unknown, store: Fields): Fields {
  const before = toFields(stored);
  const { version } = toFields(toFields(before.builder).publish);
  const { builder } = next;
  // Each publication has its own version. Older documents have none, so they weren't just published.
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
