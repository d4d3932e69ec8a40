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
    const known = privateNames.get(name) ?? PRIVATE_FIELD_PATTERNS.some((pattern) => pattern.test(name));
    privateNames.set(name, known);
    return known;
  };
  const check = (name: string, path: string) => {
    if (!isPrivate(name) || EXEMPT_PATHS.test(path)) return;
    issues.push(buildIssue(path, "Campo con apariencia privada detectado.", "critical"));
  };
  const visit = (name: string, value: unknown, path: string) => {
    if (value === undefined) return;
    check(name, path);
    if (typeof value !== "object" || value === null) return;
    for (const [innerName, inner] of Object.entries(value)) visit(innerName, inner, `${path}.${innerName}`);
  };
  for (const [name, value] of Object.entries(snapshot)) {
    if (Array.isArray(value)) {
      check(name, name);
      yield* mapInSlices(Object.entries(value), ([index, item]) => visit(index, item, `${name}.${index}`));
    } else {
      visit(name, value, name);
    }
  }
  return issues;
}
