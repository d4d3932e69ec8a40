import type { SnapshotValidationIssue } from "../../publish/publication";
import { PRIVATE_FIELD_PATTERNS } from "../publicFields";
import { buildIssue } from "./validationIssues";

/** Their names only sound private. A method's provider is the gateway that buyers choose. */
const EXEMPT_PATHS = new RegExp(
  `^(${[
    "orderTarget\\.(ownerUid|storeId)",
    "settings\\.catalogPaymentsEnabled",
    "settings\\.catalogCheckoutEnabled",
    "settings\\.catalogCheckoutMethods\\.\\d+\\.provider",
    "settings\\.showAllPaymentMethods",
    "settings\\.shippingOriginCity",
    "settings\\.catalogWholesaleOnlinePaymentsEnabled",
    "settings\\.googleMerchantSiteVerificationToken",
    "settings\\.publicCustomerFormConfig",
    // With all that is in them.
    "settings\\.(catalogMarketingIntegrations|catalogPolicies|premiumStoreConfig)(\\..*)?",
  ].join("|")})$`,
  "s",
);

/**
 * A second look at all that would be published, however deep it lies: a field whose name speaks of costs, people or keys has
 * no place in it, even where no list of fields is checked.
 */
export function findPrivateFields(snapshot: object): SnapshotValidationIssue[] {
  const issues: SnapshotValidationIssue[] = [];
  // Thousands of products have the same few names.
  const privateNames = new Map<string, boolean>();
  const isPrivate = (name: string) => {
    const known = privateNames.get(name) ?? PRIVATE_FIELD_PATTERNS.some((pattern) => pattern.test(name));
    privateNames.set(name, known);
    return known;
  };
  const visit = (holder: object, prefix: string) => {
    for (const [name, value] of Object.entries(holder)) {
      if (value === undefined) continue;
      const path = prefix + name;
      if (isPrivate(name) && !EXEMPT_PATHS.test(path)) {
        issues.push(buildIssue(path, "Campo con apariencia privada detectado.", "critical"));
      }
      if (typeof value === "object" && value !== null) visit(value, `${path}.`);
    }
  };
  visit(snapshot, "");
  return issues;
}
