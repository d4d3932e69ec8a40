import { rememberPerRecord } from "../runtime/rememberPerRecord";
import { type Fields, toFields } from "./cloudValues";

/**
 * An online store's settings as buyers get them. The last published design stands in them as a text, beside the one that its
 * owner is working on: that can be joined with what somebody else saved meanwhile, and the text stays whole.
 */
export const readPublicDesign = rememberPerRecord((config: Fields): Fields => {
  const { publishedDesign } = config;
  return typeof publishedDesign === "string" ? { ...config, ...parse(publishedDesign) } : config;
});

/** Returns true when the owner has opened the online store and Quorvi has allowed it. */
export const isOpenedPremiumStore = ({ enabled, published, noindex }: OpeningSettings): boolean =>
  enabled === true && published === true && noindex !== true;

interface OpeningSettings {
  enabled?: unknown;
  published?: unknown;
  noindex?: unknown;
}

/** Whether buyers still see an earlier design than the stored one. */
export const isDesignDraft = ({ publishedDesign, builder }: Fields): boolean =>
  typeof publishedDesign === "string" && toFields(toFields(builder).publish).status !== "published";

/** If a published design can't be read any more, buyers see none: the draft isn't for them. */
function parse(publishedDesign: string): Fields {
  try {
    return toFields(JSON.parse(publishedDesign));
  } catch {
    return { builder: null };
  }
}
