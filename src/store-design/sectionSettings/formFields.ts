/*
 * Rebuilds the questions of a form from stored data. An empty list becomes the default questions,
 * a long one is cut, and each entry is then completed on its own, with its place supplying a
 * missing id or label.
 */
import { toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import { cleanPremiumText, toPremiumId } from "../documentText";
import { choiceOf } from "../settingReaders";
import { typedText } from "./typedTexts";

/** The most questions that a form can have. */
export const MOST_FORM_FIELDS = 12;
/**
 * Blank options are dropped before this limit applies, so they don't use up places.
 */
const MOST_OPTIONS = 12;

const defaultFields = [
  { id: "name", label: "Nombre", type: "text", required: true },
  { id: "phone", label: "Telefono", type: "phone", required: true },
  { id: "message", label: "Mensaje", type: "message", required: false },
];

const readType = choiceOf(["text", "phone", "email", "single", "multiple", "message"]);

export type PremiumFormField = ReturnType<typeof normalizePremiumFormField>;

export function normalizePremiumFormFields(stored: unknown): PremiumFormField[] {
  const fields = asArray(stored);
  return (fields.length > 0 ? fields : defaultFields).slice(0, MOST_FORM_FIELDS).map(normalizePremiumFormField);
}

export function normalizePremiumFormField(stored: unknown, position: number) {
  const field = toFields(stored);
  // Entries without a usable `visibility`, such as the default ones, take it from `required`.
  // Otherwise `visibility` decides: `{ required: true, visibility: "hidden" }` is read as hidden,
  // with `required` set to false.
  const usual = field.required === true ? "required" : "optional";
  const visibility = choiceOf(["required", "optional", "hidden"], usual)(field.visibility);
  return {
    id: toPremiumId(field.id || `field-${position + 1}`),
    label: typedText(80, `Campo ${position + 1}`)(field.label),
    type: readType(field.type),
    visibility,
    required: visibility === "required",
    /** The options to choose from. */
    options: asArray(field.options)
      .map((option) => cleanPremiumText(option, 80))
      .filter((option) => option.trim())
      .slice(0, MOST_OPTIONS),
    placeholder: typedText(100)(field.placeholder),
  };
}
