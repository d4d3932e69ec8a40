import type { Fields } from "../../../core/rules/cloudValues";
import { mapInSlices, type SlicedWork } from "../../../core/runtime/slices";
import { PRIVATE_FIELD_PATTERNS } from "../publicFields";
import { buildIssue, type SnapshotValidationIssue } from "./validationIssues";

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
export function* findPrivateFields(snapshot: object): SlicedWork<SnapshotValidationIssue[]> {
  const issues: SnapshotValidationIssue[] = [];
  // Thousands of products have the same few names.
  const privateNames = new Map<string, boolean>();
  const isPrivate = (name: string) => {
    const known = privateNames.get(name);
    if (known !== undefined) return known;
    const answer = PRIVATE_FIELD_PATTERNS.some((pattern) => pattern.test(name));
    privateNames.set(name, answer);
    return answer;
  };
  /** Of the field that is looked at, from the outermost. Almost none needs a path of its own. */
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
