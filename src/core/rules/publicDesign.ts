import { rememberPerRecord } from "../runtime/rememberPerRecord";
import { type Fields, toFields } from "./cloudValues";

/**
 * An online store's settings as buyers get them. Its owner may be working on a new design: until that is published, the
 * settings hold the last published one beside it, as a text.
 */
export const readPublicDesign = rememberPerRecord((config: Fields): Fields => {
  const { publishedDesign, builder } = config;
  const isPublished = toFields(toFields(builder).publish).status === "published";
  return typeof publishedDesign === "string" && !isPublished ? { ...config, ...parse(publishedDesign) } : config;
});

/** In place of a design that can't be read any more, buyers see none: the draft is nobody's business. */
function parse(publishedDesign: string): Fields {
  try {
    return toFields(JSON.parse(publishedDesign));
  } catch {
    return { builder: null };
  }
}
