/*
 * Checks the watermark settings of a catalog against tables of rules and returns the violations as
 * issues. The rules are split into those for the whole mark, those for the content of a layer and
 * those for its look. A mark can hold its fields directly and also in a list of layers, so
 * checkLook runs on the mark itself and again on each layer. checkBlock hands over the block and
 * its path prefix, which is then extended for each layer.
 */
import { type Fields, isRecord } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import {
  WATERMARK_FONT_WEIGHT_OPTIONS,
  WATERMARK_POSITION_OPTIONS,
} from "../../../inventory/media/watermark/watermarkSettings";
import { findWatermarkFont } from "../../../ui/images/photoText/watermarkFonts";
import { PUBLIC_WATERMARK_FIELDS, PUBLIC_WATERMARK_LAYER_FIELDS } from "../publicFields";
import {
  checkBlock,
  checkFields,
  countCharacters,
  type FieldRule,
  isBoolean,
  isColour,
  isListWithin,
  isNumberWithin,
  isOneOf,
} from "./fieldRules";
import {
  buildIssue,
  checkPublicImageUrl,
  hasOwnField,
  reportDisallowedFields,
  type SnapshotValidationIssue,
} from "./validationIssues";

/**
 * Shared by the block as a whole and by a single layer; the path of the issue tells them apart.
 */
const NOT_A_RECORD = "La marca de agua debe ser un objeto.";

const WHOLE_MARK_RULES: readonly FieldRule[] = [
  { fields: ["embedded", "merchantEnabled"], accepts: isBoolean, message: "Valor de marca de agua no válido." },
  { fields: ["layers"], accepts: isListWithin(1, 2), message: "La marca de agua admite una o dos capas." },
];

const CONTENT_RULES: readonly FieldRule[] = [
  { fields: ["enabled"], accepts: isBoolean, message: "La activación de marca de agua debe ser booleana." },
  { fields: ["shadowEnabled"], accepts: isBoolean, message: "La sombra de marca de agua debe ser booleana." },
  { fields: ["outlineEnabled"], accepts: isBoolean, message: "El contorno de marca de agua debe ser booleano." },
  { fields: ["type"], accepts: isOneOf("text", "image"), message: "Tipo de marca de agua no permitido." },
  {
    fields: ["position"],
    accepts: isOneOf(...WATERMARK_POSITION_OPTIONS.map(({ value }) => value)),
    message: "Ubicación de marca de agua no permitida.",
  },
  {
    fields: ["text"],
    // The type is tested first, so that only texts are counted.
    accepts: (text) => typeof text === "string" && countCharacters(text) <= 80,
    message: "Texto de marca de agua no válido.",
  },
];

/**
 * Each key is the name of a field in a layer, and LOOK_RULES makes a rule from each entry. A new
 * numeric field only needs its bounds here, besides being allowed in the lists of public fields.
 */
const BOUNDS: Record<string, [min: number, max: number]> = {
  opacity: [0.05, 0.9],
  textSize: [10, 72],
  imageSizePercent: [8, 70],
  rotation: [-360, 360],
  letterSpacing: [0, 8],
  offsetXPercent: [0, 100],
  offsetYPercent: [0, 100],
  shadowOpacity: [0.05, 1],
  shadowBlur: [0, 24],
  outlineWidth: [0, 8],
  imageCornerRadiusPercent: [0, 50],
};

/**
 * Spreading a pair passes it as two arguments: opacity becomes isNumberWithin(0.05, 0.9). With a
 * rule for each field, the message can be shared while the path still names the field.
 */
const LOOK_RULES: readonly FieldRule[] = [
  ...Object.entries(BOUNDS).map(([field, bounds]) => ({
    fields: [field],
    accepts: isNumberWithin(...bounds),
    message: "Valor numérico de marca de agua no válido.",
  })),
  {
    fields: ["color", "shadowColor", "outlineColor"],
    accepts: isColour,
    message: "Color de marca de agua no válido.",
  },
  {
    fields: ["fontWeight"],
    // The weight is turned into text before the comparison, because === would otherwise never
    // match a number with an option's text.
    accepts: (weight) => WATERMARK_FONT_WEIGHT_OPTIONS.some(({ value }) => value === toText(weight)),
    message: "Grosor de marca de agua no permitido.",
  },
  {
    fields: ["fontFamily"],
    accepts: (font) => findWatermarkFont(font) !== undefined,
    message: "Fuente de marca de agua no permitida.",
  },
];

export function validateCatalogWatermarkBlock(settings: Fields): SnapshotValidationIssue[] {
  const block = {
    holder: settings,
    field: "catalogWatermark",
    prefix: "settings.",
    notARecord: NOT_A_RECORD,
    allowedFields: PUBLIC_WATERMARK_FIELDS,
  };
  return checkBlock(block, (watermark, prefix) => {
    const { layers } = watermark;
    // Layers are only examined one by one if the list itself is acceptable. With three layers the
    // rule for the list applies instead, and none of the three is looked into.
    const listed = hasOwnField(watermark, "layers") && isListWithin(1, 2)(layers) ? layers : [];
    return [
      ...checkFields(watermark, WHOLE_MARK_RULES, prefix),
      ...listed.flatMap((layer, index) => validateLayer(layer, `${prefix}layers.${index}`)),
      ...checkLook(watermark, prefix),
    ];
  });
}

function validateLayer(layer: unknown, path: string): SnapshotValidationIssue[] {
  // A layer without fields gets one issue at its own path, such as one ending in "layers.1", and
  // no further checks.
  if (!isRecord(layer)) return [buildIssue(path, NOT_A_RECORD)];
  // The dot is added here because both functions put a field's name directly after the prefix,
  // which gives "layers.1.opacity".
  return [...reportDisallowedFields(layer, PUBLIC_WATERMARK_LAYER_FIELDS, `${path}.`), ...checkLook(layer, `${path}.`)];
}

/** Checks one layer. The fields of the first layer also stand beside the list, for earlier versions. */
function checkLook(layer: Fields, prefix: string): SnapshotValidationIssue[] {
  // An empty imageUrl gives no issue, so a mark that consists of text passes without an image.
  return [
    ...checkFields(layer, CONTENT_RULES, prefix),
    ...checkPublicImageUrl(layer.imageUrl, `${prefix}imageUrl`),
    ...checkFields(layer, LOOK_RULES, prefix),
  ];
}
