/*
 * Checks the policies that a store shows in its catalog: their text, colours and font. A store
 * without policies gives no issues, and within the block each field is optional. Sizes must be one
 * of a few fixed texts, so the number 16 is refused where "16px" is accepted.
 */
import type { Fields } from "../../../core/rules/cloudValues";
import { MAX_POLICIES_CONTENT_LENGTH, MAX_POLICIES_TITLE_LENGTH } from "../../catalogPolicies";
import { PUBLIC_POLICIES_FIELDS } from "../publicFields";
import { checkBlock, checkFields, type FieldRule, isBoolean, isColour, isOneOf, isTextOfAtMost } from "./fieldRules";
import { hasUnsafeHtml, type SnapshotValidationIssue } from "./validationIssues";

const RULES: readonly FieldRule[] = [
  { fields: ["enabled"], accepts: isBoolean, message: "La activación de políticas debe ser booleana." },
  { fields: ["title"], accepts: isTextOfAtMost(MAX_POLICIES_TITLE_LENGTH), message: "Título de políticas no válido." },
  {
    fields: ["contentHtml"],
    // The length counts the tags as well as the visible text. It is checked first, so
    // `hasUnsafeHtml` only ever receives text.
    accepts: (html) => isTextOfAtMost(MAX_POLICIES_CONTENT_LENGTH)(html) && !hasUnsafeHtml(html),
    message: "Contenido de políticas no seguro.",
  },
  { fields: ["textColor", "backgroundColor"], accepts: isColour, message: "Color de políticas no válido." },
  {
    fields: ["fontSize"],
    accepts: isOneOf("14px", "16px", "18px", "22px", "28px", "34px"),
    message: "Tamaño de políticas no permitido.",
  },
  {
    fields: ["fontFamily"],
    // The check for text must come first, because the pattern would turn a number into text and
    // accept it.
    accepts: (font) => isTextOfAtMost(180)(font) && !/[<>]/.test(font),
    message: "Fuente de políticas no permitida.",
  },
];

export function validateCatalogPolicies(settings: Fields): SnapshotValidationIssue[] {
  const block = {
    holder: settings,
    field: "catalogPolicies",
    prefix: "settings.",
    notARecord: "Las políticas del catálogo deben ser un objeto.",
    allowedFields: PUBLIC_POLICIES_FIELDS,
  };
  // The issues carry the full path, such as "settings.catalogPolicies.title".
  return checkBlock(block, (policies, prefix) => checkFields(policies, RULES, prefix));
}
