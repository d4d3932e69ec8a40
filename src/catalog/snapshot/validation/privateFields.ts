import type { Fields } from "../../../core/rules/cloudValues";
import { mapInSlices, type SlicedWork } from "../../../core/runtime/slices";
import { PRIVATE_FIELD_PATTERNS } from "../publicFields";
import { buildIssue, type SnapshotValidationIssue } from "./validationIssues";

/**
 * Paths whose names only sound private. The provider of a payment method, for example, is the gateway that buyers
 * choose.
 */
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
    // These are exempt with everything that they contain.
    "settings\\.(catalogMarketingIntegrations|catalogPolicies|premiumStoreConfig)(\\..*)?",
  ].join("|")})$`,
  "s",
);

/**
 * Checks all data that would be published, at any depth. A field whose name suggests costs, people or keys is refused,
 * even where no list of allowed fields applies.
 */
export function* findPrivateFields(snapshot: object): SlicedWork<SnapshotValidationIssue[]> {
  const issues: SnapshotValidationIssue[] = [];
  // The result is remembered for each name, because thousands of products have the same fields.
  const privateNames = new Map<string, boolean>();
  const isPrivate = (name: string) => {
    const known = privateNames.get(name);
    if (known !== undefined) return known;
    const answer = PRIVATE_FIELD_PATTERNS.some((pattern) => pattern.test(name));
    privateNames.set(name, answer);
    return answer;
  };
  /**
   * The names that lead to the present field, from the outermost. A path is only written for a finding, because that is
   * rare.
   */
  const names: string[] = [];
  const check = (name: string) => {
    if (!isPrivate(name)) return;
    const path = names.join(".");
    if (!EXEMPT_PATHS.test(path)) issues.push(buildIssue(path, "Campo con apariencia privada detectado.", "critical"));
  };
  const visit = (name: string, value: unknown) => {
    if (value === undefined) return;
    names.push(name);
    check(name);
    if (typeof value === "object" && value !== null) {
      for (const inner of Object.keys(value)) visit(inner, (value as Fields)[inner]);
    }
    names.pop();
  };
  for (const [name, value] of Object.entries(snapshot)) {
    if (Array.isArray(value)) {
      names.push(name);
      check(name);
      yield* mapInSlices([...value.keys()], (index) => visit(String(index), value[index]));
      names.pop();
    } else {
      visit(name, value);
    }
  }
  return issues;
}
