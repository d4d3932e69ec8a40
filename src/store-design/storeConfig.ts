import { type Fields, toFields } from "../core/rules/cloudValues";
import { sanitizePlainText } from "../core/rules/text";
import { rememberPerRecord } from "../core/runtime/rememberPerRecord";
import { normalizePremiumBuilder, type PremiumBuilder } from "./builderDocument";
import { type PremiumStoreProfile, readPremiumStoreProfile } from "./storeProfile";
import { normalizePremiumStoreApproval, type PremiumStoreApproval, readAudit } from "./storeReview";

/** The configuration of a shop's online store, as the settings keep it. */
export type PremiumStoreConfig = Omit<PremiumStoreProfile, "builder"> & {
  /** The designed pages; null when there are none. */
  builder: PremiumBuilder | null;
  customDomain: string;
  audit: ReturnType<typeof readAudit>;
  premiumStoreApproval: PremiumStoreApproval;
};

const noStore: Fields = {};

/** Normalizes a configuration. The result is cached for each store and record. */
export function normalizePremiumStoreConfig(stored: unknown, store: Fields = noStore): PremiumStoreConfig {
  return getReader(store)(toFields(stored));
}

const getReader = rememberPerRecord((store: Fields) =>
  rememberPerRecord((config: Fields) => readConfig(config, store)),
);

/** Fields of newer versions are kept, so that somebody who changes a colour in this version doesn't delete them. */
function readConfig(config: Fields, store: Fields): PremiumStoreConfig {
  const { brand, sections, social, seo, publicOrdering, ...profile } = readPremiumStoreProfile(config, store);
  const storedBrand = toFields(config.brand);
  const audit = toFields(config.audit);
  const approval = toFields(config.premiumStoreApproval);
  return {
    ...config,
    ...profile,
    brand: { ...storedBrand, ...brand, colors: { ...toFields(storedBrand.colors), ...brand.colors } },
    sections: { ...toFields(config.sections), ...sections },
    social: { ...toFields(config.social), ...social },
    seo: { ...toFields(config.seo), ...seo },
    publicOrdering: { ...toFields(config.publicOrdering), ...publicOrdering },
    customDomain: sanitizePlainText(config.customDomain, 160),
    builder: config.builder ? normalizePremiumBuilder(config.builder, config, store) : null,
    audit: { ...audit, ...readAudit(audit) },
    premiumStoreApproval: normalizePremiumStoreApproval({
      ...approval,
      status: approval.status || profile.approvalStatus,
    }),
  };
}
