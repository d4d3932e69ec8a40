import { rememberPerRecord } from "../runtime/rememberPerRecord";
import { type Fields, isRecord, toFields } from "./cloudValues";

/**
 * An online store's settings as buyers get them. Its owner may be working on a new design: until that is published, the
 * settings hold the last published one beside it.
 */
export const readPublicDesign = rememberPerRecord((config: Fields): Fields => {
  const { publishedDesign, builder } = config;
  const isPublished = toFields(toFields(builder).publish).status === "published";
  return isRecord(publishedDesign) && !isPublished ? { ...config, ...publishedDesign } : config;
});
