/*
 * Checks the promotion campaigns and the title of the offers in the settings, and returns issues
 * with their full paths. Most demands are tables of rules that checkRequiredFields or checkFields
 * applies. validateCampaign adds further rules depending on the type, the scope and whether a code
 * is needed. Prices per product need more than a table, because they must match the campaign's own
 * list of products.
 */
import { type Fields, isRecord } from "../../../core/rules/cloudValues";
import { asArray, toText } from "../../../core/rules/text";
import { PUBLIC_CAMPAIGN_CHANNEL_FIELDS, PUBLIC_CAMPAIGN_FIELDS, PUBLIC_CAMPAIGN_PRICE_FIELDS } from "../publicFields";
import {
  checkFields,
  checkRequiredFields,
  countCharacters,
  type FieldRule,
  isListWithin,
  isOneOf,
  isTextLike,
  isWholeNumberWithin,
} from "./fieldRules";
import { buildIssue, hasOwnField, reportDisallowedFields, type SnapshotValidationIssue } from "./validationIssues";

const PATH = "settings.promotionCampaigns";
/**
 * Ten campaigns pass. With eleven, one issue is added for the list, and the campaigns are still
 * checked one by one.
 */
const MOST_CAMPAIGNS = 10;

export function validatePromotionCampaigns(settings: Fields): SnapshotValidationIssue[] {
  if (!hasOwnField(settings, "promotionCampaigns")) return [];
  const campaigns = settings.promotionCampaigns;
  if (!Array.isArray(campaigns)) return [buildIssue(PATH, "Las campañas públicas deben ser una lista.")];
  const tooMany = buildIssue(PATH, "El snapshot no puede publicar más de 10 campañas.");
  return [
    ...(campaigns.length > MOST_CAMPAIGNS ? [tooMany] : []),
    ...campaigns.flatMap((campaign, index) => validateCampaign(campaign, `${PATH}.${index}`)),
  ];
}

/**
 * These apply to campaigns of all three types, so one with fixed prices needs a valid percentage
 * too. A missing field reaches its test as undefined and is refused, which is why requiresCode has
 * to list undefined as an accepted value.
 */
const CAMPAIGN_RULES: readonly FieldRule[] = [
  {
    fields: ["type"],
    accepts: isOneOf("automatic", "code", "fixed_price"),
    message: "Tipo de campaña no permitido.",
  },
  { fields: ["requiresCode"], accepts: isOneOf(true, false, undefined), message: "requiresCode debe ser booleano." },
  {
    fields: ["scope"],
    accepts: isOneOf("all", "products", "category"),
    message: "Alcance de campaña no permitido.",
  },
  { fields: ["status"], accepts: isOneOf("active"), message: "Solo se publican campañas activas." },
  {
    fields: ["percentage"],
    accepts: isWholeNumberWithin(1, 100),
    message: "Porcentaje de campaña no válido.",
  },
  {
    fields: ["minimumSubtotal"],
    accepts: isWholeNumberWithin(0),
    message: "Compra minima no valida.",
  },
  {
    fields: ["productIds"],
    accepts: isListWithin(0, 500),
    message: "Productos de campaña no válidos.",
  },
];

/**
 * An empty list is accepted, but a missing one is refused: a campaign that excludes nothing must
 * say so with [].
 */
const EXCLUSION_RULES: readonly FieldRule[] = [
  {
    fields: ["excludedProductIds"],
    accepts: isListWithin(0, 500),
    message: "Exclusiones de productos no válidas.",
  },
  {
    fields: ["excludedCategoryIds"],
    accepts: isListWithin(0, 100),
    message: "Exclusiones de categorías no válidas.",
  },
];

/**
 * Any truthy value is enough here. Whether the category exists isn't checked.
 */
const CATEGORY_RULE: FieldRule = {
  fields: ["categoryId"],
  accepts: Boolean,
  message: "La categoría objetivo es obligatoria.",
};

/**
 * "VERANO10" passes, whereas "verano10" fails for its lower case and "A1" for its length.
 */
const CODE_RULE: FieldRule = {
  fields: ["code"],
  accepts: isTextLike(/^[A-Z\d]{3,24}$/),
  message: "Codigo de descuento no valido.",
};

const CHANNEL_RULE: FieldRule = {
  fields: ["catalog"],
  accepts: isOneOf(true),
  message: "Una campaña publicada debe habilitar catálogo.",
};

/**
 * The order of the calls is the order of the issues, which the tests compare exactly. A campaign
 * that isn't a record gives a single issue, since its fields can't be read.
 */
function validateCampaign(campaign: unknown, path: string): SnapshotValidationIssue[] {
  if (!isRecord(campaign)) return [buildIssue(path, "Campaña pública no válida.")];
  const { type, scope, requiresCode, channels } = campaign;
  const prefix = `${path}.`;
  const channelsPrefix = `${prefix}channels.`;
  return [
    ...reportDisallowedFields(campaign, PUBLIC_CAMPAIGN_FIELDS, prefix),
    ...checkRequiredFields(campaign, CAMPAIGN_RULES, prefix),
    ...(type === "fixed_price" ? validateFixedPrices(campaign, prefix) : []),
    ...checkRequiredFields(campaign, EXCLUSION_RULES, prefix),
    ...(scope === "category" ? checkRequiredFields(campaign, [CATEGORY_RULE], prefix) : []),
    ...(requiresCode === true ? checkRequiredFields(campaign, [CODE_RULE], prefix) : []),
    ...(isRecord(channels)
      ? [
          ...reportDisallowedFields(channels, PUBLIC_CAMPAIGN_CHANNEL_FIELDS, channelsPrefix),
          ...checkRequiredFields(channels, [CHANNEL_RULE], channelsPrefix),
        ]
      : []),
  ];
}

/**
 * This narrows the general rule for the scope. "all" passes there and is refused here, while an
 * unknown scope is reported by both rules at the same path.
 */
const FIXED_PRICE_SCOPE_RULE: FieldRule = {
  fields: ["scope"],
  accepts: isOneOf("products"),
  message: "Una campaña de precio puntual debe aplicar a productos específicos.",
};

/**
 * The scope is checked even if the price list is refused, so both problems can show up in one run.
 */
function validateFixedPrices(campaign: Fields, prefix: string): SnapshotValidationIssue[] {
  const path = `${prefix}productPrices`;
  const prices = campaign.productPrices;
  return [
    ...(isListWithin(1, 500)(prices)
      ? validatePriceList(prices, asArray(campaign.productIds), path)
      : [buildIssue(path, "Los precios promocionales por producto no son válidos.")]),
    ...checkRequiredFields(campaign, [FIXED_PRICE_SCOPE_RULE], prefix),
  ];
}

const isProductId = isTextLike(/^[\w-]{1,80}$/);

const PRICE_RULE: FieldRule = {
  fields: ["promotionalPrice"],
  accepts: isWholeNumberWithin(1, 999_999_999),
  message: "Precio promocional no válido.",
};

/** Checks that each product of the campaign has exactly one price. */
function validatePriceList(
  prices: readonly unknown[],
  productIds: readonly unknown[],
  path: string,
): SnapshotValidationIssue[] {
  // Collects the product ids seen so far, refused ones included. With products a and b and prices
  // for a, a and b, the second a is refused as a repeat, yet the set ends with two ids and the
  // list counts as complete.
  const pricedIds = new Set<unknown>();
  const issues = prices.flatMap((price, index) => {
    if (!isRecord(price)) return [buildIssue(`${path}.${index}`, "Precio promocional no válido.")];
    const { productId } = price;
    const isOneMore = isProductId(productId) && productIds.includes(productId) && !pricedIds.has(productId);
    pricedIds.add(productId);
    return [
      ...reportDisallowedFields(price, PUBLIC_CAMPAIGN_PRICE_FIELDS, `${path}.${index}.`),
      ...(isOneMore ? [] : [buildIssue(`${path}.${index}.productId`, "Producto de precio promocional no válido.")]),
      ...checkRequiredFields(price, [PRICE_RULE], `${path}.${index}.`),
    ];
  });
  // Comparing sizes is enough, because an id from outside the campaign already has its own issue.
  // Prices for a and c against products a and b give equal sizes, but c was refused above.
  // Products listed twice count once.
  const isComplete = pricedIds.size === new Set(productIds).size;
  return isComplete
    ? issues
    : [...issues, buildIssue(path, "Cada producto de la campaña debe tener un precio promocional.")];
}

const OFFERS_TITLE_RULE: FieldRule = {
  fields: ["promotionOffersTitle"],
  // Blank titles are refused by trimming, but the length is taken from the untrimmed title.
  // countCharacters is used because an emoji such as 🔥 has a string length of 2: sixty of them
  // count as 60 here, not 120.
  accepts: (title) => typeof title === "string" && toText(title).trim() !== "" && countCharacters(title) <= 60,
  message: "El título público de ofertas debe ser un texto de 1 a 60 caracteres.",
};

/**
 * checkFields lets a missing title pass, unlike checkRequiredFields.
 */
export const validateOffersTitle = (settings: Fields) => checkFields(settings, [OFFERS_TITLE_RULE], "settings.");
