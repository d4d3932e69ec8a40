/*
 * Holds the rules for wholesale terms, once for the store's settings and once for a single
 * product, and applies them through checkFields. Both functions return issues and leave it to the
 * caller to refuse the catalog.
 */
import type { Fields } from "../../../core/rules/cloudValues";
import { WHOLESALE_PRICING_MODES } from "../../../goods/model/wholesaleSettings";
import { checkFields, type FieldRule, isBoolean, isNumberWithin, isOneOf, isWholeNumberWithin } from "./fieldRules";

/**
 * The discount and the quantity have fixed ranges, and the quantity must also be whole. The
 * allowed modes are read from WHOLESALE_PRICING_MODES, so a mode added there is accepted here as
 * well.
 */
const SETTINGS_RULES: readonly FieldRule[] = [
  {
    fields: ["catalogWholesaleEnabled", "catalogWholesalePricingConfigured", "catalogWholesaleOnlinePaymentsEnabled"],
    accepts: isBoolean,
    message: "La configuracion mayorista debe ser booleana.",
  },
  {
    fields: ["catalogWholesalePricingMode"],
    accepts: isOneOf(...Object.values(WHOLESALE_PRICING_MODES)),
    message: "Modo de precio mayorista no permitido.",
  },
  {
    fields: ["catalogWholesaleDiscountPercent"],
    accepts: isNumberWithin(1, 95),
    message: "El descuento mayorista debe estar entre 1 y 95.",
  },
  {
    fields: ["catalogWholesaleMinimumQuantity"],
    accepts: isWholeNumberWithin(1, 9_999),
    message: "La cantidad minima mayorista debe ser un entero entre 1 y 9999.",
  },
];

/**
 * Takes the settings record itself, not the snapshot, and adds "settings." so that the paths start
 * at the snapshot's root.
 */
export const validateWholesaleSettings = (settings: Fields) => checkFields(settings, SETTINGS_RULES, "settings.");

/**
 * The price has a lower bound only, and zero is allowed.
 */
const PRODUCT_RULES: readonly FieldRule[] = [
  { fields: ["wholesaleEnabled"], accepts: isBoolean, message: "wholesaleEnabled debe ser booleano." },
  {
    fields: ["wholesalePrice"],
    accepts: isNumberWithin(0),
    message: "wholesalePrice debe ser un numero no negativo.",
  },
];

/**
 * The caller supplies the prefix with its dot at the end, since it knows the product's index.
 */
export const validateProductWholesale = (product: Fields, prefix: string) =>
  checkFields(product, PRODUCT_RULES, prefix);
