/*
 * Turns one product of a snapshot into a flat list of issues. validateProduct builds the path of
 * the product from its index and passes that prefix to a helper for each part, so an issue names
 * the exact field it concerns. The helpers return lists that are spread into one result, in the
 * order of the calls. Shared checks for addresses, HTML and allowed fields come from
 * validationIssues, and the wholesale rules from their own module.
 */
import { type Fields, isRecord, toFields } from "../../../core/rules/cloudValues";
import { asArray, toText } from "../../../core/rules/text";
import {
  PUBLIC_ADDON_FIELDS,
  PUBLIC_ATTRIBUTE_FIELDS,
  PUBLIC_PRODUCT_FIELDS,
  PUBLIC_VARIANT_FIELDS,
} from "../publicFields";
import {
  buildIssue,
  checkPublicImageUrl,
  hasOwnField,
  hasPresentValue,
  hasUnsafeHtml,
  reportDisallowedFields,
  type SnapshotValidationIssue,
} from "./validationIssues";
import { validateProductWholesale } from "./wholesaleRules";

/**
 * The comparison is strict: a length of 5,000 passes and 5,001 gets a medium issue.
 */
const LONG_DESCRIPTION = 5_000;
const MANY_IMAGES = 8;

/**
 * An index of 4 gives the prefix "products.4.", with its dot, so that field names can be appended
 * directly.
 */
export function validateProduct(value: unknown, index: number): SnapshotValidationIssue[] {
  const product = toFields(value);
  const prefix = `products.${index}.`;
  // The original images are checked only if the field exists, because validateOriginalImages
  // refuses whatever isn't a list. Without that condition, a product that has no such field would
  // get an issue.
  return [
    ...reportDisallowedFields(product, PUBLIC_PRODUCT_FIELDS, prefix),
    ...(hasOwnField(product, "catalogOriginalImages")
      ? validateOriginalImages(product.catalogOriginalImages, `${prefix}catalogOriginalImages`)
      : []),
    ...validateProductWholesale(product, prefix),
    ...validateDescription(product.descriptionHtml, `${prefix}descriptionHtml`),
    ...validateImages(product.images, `${prefix}images`),
    ...validateParts(product.variants, PUBLIC_VARIANT_FIELDS, `${prefix}variants`),
    ...validateParts(product.addons, PUBLIC_ADDON_FIELDS, `${prefix}addons`),
    ...asArray(product.attributes).flatMap((attribute, at) =>
      validateAttribute(attribute, `${prefix}attributes.${at}`),
    ),
  ];
}

/**
 * These names are both the allowed fields and the addresses to check, so a name added here is
 * permitted and must also pass as a public image address.
 */
const ORIGINAL_IMAGE_FIELDS = ["imageUrl", "originalUrl"];

/** Checks the list that names the original photo of each watermarked copy. */
function validateOriginalImages(originals: unknown, path: string): SnapshotValidationIssue[] {
  if (!Array.isArray(originals)) {
    return [buildIssue(path, "Las referencias de imágenes originales deben ser una lista.")];
  }
  return originals.flatMap((original, index) => {
    const prefix = `${path}.${index}.`;
    if (!isRecord(original)) return [buildIssue(prefix, "Referencia de imagen original no válida.")];
    return [
      ...reportDisallowedFields(original, ORIGINAL_IMAGE_FIELDS, prefix),
      ...ORIGINAL_IMAGE_FIELDS.flatMap((field) => checkPublicImageUrl(original[field], prefix + field)),
    ];
  });
}

function validateDescription(html: unknown, path: string): SnapshotValidationIssue[] {
  const long = "Descripcion publica extensa; considerar resumir o segmentar contenido en una fase futura.";
  return [
    ...(hasUnsafeHtml(html) ? [buildIssue(path, "HTML de producto no esta sanitizado.")] : []),
    ...(toText(html).length > LONG_DESCRIPTION ? [buildIssue(path, long, "medium")] : []),
  ];
}

/**
 * Too many images don't stop the other checks. Nine images give one medium issue for the list, and
 * all nine addresses are still checked.
 */
function validateImages(value: unknown, path: string): SnapshotValidationIssue[] {
  const images = asArray(value);
  const many = "Producto con mas de 8 imagenes; revisar peso visual del catalogo.";
  return [
    ...(images.length > MANY_IMAGES ? [buildIssue(path, many, "medium")] : []),
    ...images.flatMap((image, index) => checkPublicImageUrl(image, `${path}.${index}`)),
  ];
}

/** Checks variants or add-ons. */
function validateParts(parts: unknown, allowedFields: readonly string[], path: string): SnapshotValidationIssue[] {
  return asArray(parts).flatMap((part, index) => {
    const { image, images }: Fields = toFields(part);
    const prefix = `${path}.${index}.`;
    return [
      ...reportDisallowedFields(part, allowedFields, prefix),
      ...checkPublicImageUrl(image, `${prefix}image`),
      ...asArray(images).flatMap((photo, at) => checkPublicImageUrl(photo, `${prefix}images.${at}`)),
    ];
  });
}

/**
 * The same list sets what may and what must be there. An extra field is reported under its own
 * name, while missing values give one issue for the whole attribute, however many there are.
 */
function validateAttribute(attribute: unknown, path: string): SnapshotValidationIssue[] {
  const isComplete = PUBLIC_ATTRIBUTE_FIELDS.every((field) => hasPresentValue(attribute, field));
  return [
    ...reportDisallowedFields(attribute, PUBLIC_ATTRIBUTE_FIELDS, `${path}.`),
    ...(isComplete ? [] : [buildIssue(path, "Atributo publico incompleto.")]),
  ];
}
