import { type Fields, toFields } from "../core/rules/cloudValues";
import { sanitizePlainText } from "../core/rules/text";
import { rememberPerRecord } from "../core/runtime/rememberPerRecord";
import { normalizePremiumBuilder, type PremiumBuilder } from "./builderDocument";
import { type PremiumStoreProfile, readPremiumStoreProfile } from "./storeProfile";
import { normalizePremiumStoreApproval, type PremiumStoreApproval, readAudit } from "./storeReview";

/** The whole designed online store that a shop can have besides its catalog, as its settings keep it. */
export type PremiumStoreConfig = Omit<PremiumStoreProfile, "builder"> & {
  /** Its designed pages, if it has any. */
  builder: PremiumBuilder | null;
  customDomain: string;
  audit: ReturnType<typeof readAudit>;
  premiumStoreApproval: PremiumStoreApproval;
};

const noStore: Fields = {};

/** Repairs what is missing or wrong. The same record is worked out once for each store, however often a page asks. */
export function normalizePremiumStoreConfig(stored: unknown, store: Fields = noStore): PremiumStoreConfig {
  return getReader(store)(toFields(stored));
}

const getReader = rememberPerRecord((store: Fields) =>
  rememberPerRecord((config: Fields) => readConfig(config, store)),
);

/** What a newer version has added stays in the record: whoever changes a colour doesn't lose it. */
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
