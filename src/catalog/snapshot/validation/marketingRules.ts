/*
 * Checks the tokens and tags that a store publishes for advertising and metrics. Both exported
 * functions take the whole settings, report paths that start with "settings." and work
 * independently of each other. Fields that are absent are skipped, since all rules go through
 * `checkFields`.
 */
import type { Fields } from "../../../core/rules/cloudValues";
import { PUBLIC_MARKETING_FIELDS } from "../publicFields";
import { checkBlock, checkFields, type FieldRule, isBoolean, isTextLike } from "./fieldRules";
import type { SnapshotValidationIssue } from "./validationIssues";

/** These values become part of the page's scripts, so only letters, digits, hyphens and underscores are allowed. */
const SITE_TOKEN_RULE: FieldRule = {
  fields: ["googleMerchantSiteVerificationToken"],
  accepts: isTextLike(/^[\w-]{0,128}$/),
  message: "Token de verificación de Google Merchant no válido.",
};

/**
 * The token lies directly in the settings, so it needs no check of a block around it.
 */
export const validateSiteVerificationToken = (settings: Fields) =>
  checkFields(settings, [SITE_TOKEN_RULE], "settings.");

const ANALYTICS_RULE: FieldRule = {
  fields: ["catalogAnalyticsEnabled"],
  accepts: isBoolean,
  message: "La activación de métricas del catálogo debe ser booleana.",
};

/** The valid forms of the tags. Each may also be empty. */
const TAG_FORMS = {
  googleAdsTagId: /^(AW-\d{5,20})?$/,
  googleAdsConversionLabel: /^([\w-]{3,100})?$/,
  metaPixelId: /^(\d{5,32})?$/,
  tiktokPixelId: /^([A-Za-z\d]{8,40})?$/,
};

/**
 * Each tag gets a rule of its own because the forms differ: "AW-12345" fits the first, "AW-1234"
 * is one digit short. Null is refused, as only text can match, so a tag is cleared with an empty
 * text.
 */
const TAG_RULES: readonly FieldRule[] = Object.entries(TAG_FORMS).map(([tag, form]) => ({
  fields: [tag],
  accepts: isTextLike(form),
  message: "Identificador publicitario no válido.",
}));

export function validateMarketingTags(settings: Fields): SnapshotValidationIssue[] {
  const block = {
    holder: settings,
    field: "catalogMarketingIntegrations",
    prefix: "settings.",
    notARecord: "Las integraciones publicitarias deben ser un objeto.",
    allowedFields: PUBLIC_MARKETING_FIELDS,
  };
  // The switch for metrics is checked even if the block of tags is absent or isn't a record.
  return [
    ...checkFields(settings, [ANALYTICS_RULE], "settings."),
    ...checkBlock(block, (tags, prefix) => checkFields(tags, TAG_RULES, prefix)),
  ];
}
