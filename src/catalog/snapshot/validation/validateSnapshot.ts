/*
 * Checks a catalog snapshot of unknown content and gathers the problems as a flat list of issues.
 * One generator runs the checks in a fixed order, and can be driven in slices or, through
 * validatePublicCatalogSnapshot, in one go. Validating never refuses a catalog by itself: the
 * caller passes the issues to refuseBlockingIssues, which throws, or to listIssueWarnings, which
 * keeps the milder ones. Whether the check is strict decides how a different schema version is
 * rated and whether the size is measured.
 */
import { type Fields, isRecord, toFields } from "../../../core/rules/cloudValues";
import { asArray } from "../../../core/rules/text";
import { mapInSlices, type SlicedWork, workAtOnce } from "../../../core/runtime/slices";
import {
  PUBLIC_CATEGORY_FIELDS,
  PUBLIC_SETTINGS_FIELDS,
  PUBLIC_SNAPSHOT_FIELDS,
  PUBLIC_STORE_FIELDS,
  SNAPSHOT_REQUIRED_PATHS,
} from "../publicFields";
import { measureSnapshot, SNAPSHOT_SIZE_WARNING_CHARS } from "../snapshotFiles";
import { validateMarketingTags, validateSiteVerificationToken } from "./marketingRules";
import { validateOfflineStorage } from "./offlineStorageRules";
import { validateCatalogPolicies } from "./policiesRules";
import { findPrivateFields } from "./privateFields";
import { validateProduct } from "./productRules";
import { validateOffersTitle, validatePromotionCampaigns } from "./promotionRules";
import { validateRestaurant } from "./restaurantRules";
import { validateStore } from "./storeRules";
import {
  buildIssue,
  checkPublicImageUrl,
  hasPresentValue,
  isBlockingIssue,
  reportDisallowedFields,
  SnapshotValidationError,
  type SnapshotValidationIssue,
} from "./validationIssues";
import { validateCatalogWatermarkBlock } from "./watermarkRules";
import { validateWholesaleSettings } from "./wholesaleRules";

interface ValidationOptions {
  /**
   * True before publishing. False on a buyer's device, which also accepts catalogs from a later version of the
   * application.
   */
  strict?: boolean;
}

/**
 * Compared with ===, so a later version, a missing one and the text "1" all lead to the version
 * issue.
 */
const SCHEMA_VERSION = 1;

/**
 * Checks a catalog before it is published, and after it was loaded. The snapshot may have any content: problems are
 * returned as issues, and never thrown. The issues are in the order of the checks.
 */
export function validatePublicCatalogSnapshot(
  snapshot: unknown,
  options?: ValidationOptions,
): SnapshotValidationIssue[] {
  // Drives the same generator to its end without giving way, so both ways of checking return the
  // same issues in the same order.
  return workAtOnce(validateSnapshotInSlices(snapshot, options));
}

/** Checks in small steps, so that a till can continue selling. Thousands of products would block it for too long. */
export function* validateSnapshotInSlices(
  snapshot: unknown,
  { strict = true }: ValidationOptions = {},
): SlicedWork<SnapshotValidationIssue[]> {
  // Ends here, because the checks below read fields. Null, a text or another value that isn't a
  // record gives this single issue, with an empty path for the whole snapshot.
  if (!isRecord(snapshot)) return [buildIssue("", "Snapshot no es un objeto.", "critical")];
  // Created in advance but only added if the version differs. "high" stops publishing, while
  // "medium" lets a buyer's device show the catalog and mention the difference.
  const versionIssue = buildIssue("schemaVersion", "Version de schema no compatible.", strict ? "high" : "medium");
  // The parts of the list are evaluated from top to bottom, which fixes the order of the issues. A
  // yield* inside it passes the pauses of the longer checks on to the caller and then spreads
  // their result. A field can appear twice, since the allowed fields and the private ones are
  // searched separately.
  return [
    ...SNAPSHOT_REQUIRED_PATHS.filter((path) => !hasPresentValue(snapshot, path)).map((path) =>
      buildIssue(path, "Campo requerido ausente."),
    ),
    ...(snapshot.schemaVersion === SCHEMA_VERSION ? [] : [versionIssue]),
    ...reportDisallowedFields(snapshot, PUBLIC_SNAPSHOT_FIELDS, ""),
    ...reportDisallowedFields(snapshot.store, PUBLIC_STORE_FIELDS, "store."),
    ...reportDisallowedFields(snapshot.settings, PUBLIC_SETTINGS_FIELDS, "settings."),
    ...SETTINGS_CHECKS.flatMap((check) => check(toFields(snapshot.settings))),
    ...(yield* findPrivateFields(snapshot)),
    ...(yield* validateLists(snapshot)),
    ...validateStore(toFields(snapshot.store)),
    ...(strict ? yield* checkSize(snapshot) : []),
  ];
}

/**
 * Each check receives the same settings record and returns its own issues, so a new group of
 * settings only needs an entry here. The position in the list decides where its issues appear.
 */
const SETTINGS_CHECKS: readonly ((settings: Fields) => SnapshotValidationIssue[])[] = [
  validateWholesaleSettings,
  validatePromotionCampaigns,
  validateOffersTitle,
  validateOfflineStorage,
  validateSiteVerificationToken,
  validateMarketingTags,
  validateCatalogWatermarkBlock,
  validateCatalogPolicies,
  validateRestaurant,
];

/**
 * The limit itself is still accepted: 500 products give no warning, 501 give one. It is "medium"
 * and doesn't block.
 */
const MANY_PRODUCTS = 500;

function* validateLists({ products, categories }: Fields): SlicedWork<SnapshotValidationIssue[]> {
  const many = "Snapshot con mas de 500 productos; considerar paginacion o snapshots segmentados en una fase futura.";
  // The products are paired with their index first, because the callback gets one element at a
  // time and validateProduct needs the index.
  const ofProducts = yield* mapInSlices([...asArray(products).entries()], ([index, product]) =>
    validateProduct(product, index),
  );
  // A products value that isn't an array is reported once. The issues of single products come
  // last, after those of the categories.
  return [
    ...(Array.isArray(products) ? [] : [buildIssue("products", "products debe ser array.")]),
    ...asArray(categories).flatMap(validateCategory),
    ...(asArray(products).length > MANY_PRODUCTS ? [buildIssue("products", many, "medium")] : []),
    ...ofProducts.flat(),
  ];
}

/** Early catalogs only contain the name of a category. */
function validateCategory(category: unknown, index: number): SnapshotValidationIssue[] {
  // A bare name has no fields to check. It still counts in the index, so a record after one name
  // is reported under "categories.1.".
  if (typeof category === "string") return [];
  const prefix = `categories.${index}.`;
  return [
    ...reportDisallowedFields(category, PUBLIC_CATEGORY_FIELDS, prefix),
    ...checkPublicImageUrl(toFields(category).imageUrl, `${prefix}imageUrl`),
  ];
}

function* checkSize(snapshot: Fields): SlicedWork<SnapshotValidationIssue[]> {
  const large = "Snapshot supera 500 KB; considerar optimizar textos, imagenes o segmentacion futura.";
  // Counts the characters of the JSON text, not its bytes: "é" is one here, but two in UTF-8. A
  // length equal to the limit gives no warning.
  const length = yield* measureSnapshot(snapshot, (json) => json.length);
  return length > SNAPSHOT_SIZE_WARNING_CHARS ? [buildIssue("", large, "medium")] : [];
}

/**
 * One "critical" or "high" issue is enough to throw. The error then carries the full list,
 * including the "medium" ones, and an empty list passes.
 */
export function refuseBlockingIssues(issues: SnapshotValidationIssue[]): void {
  if (!issues.some(isBlockingIssue)) return;
  throw new SnapshotValidationError("Snapshot publico de catalogo no es seguro.", issues);
}

/** Lists the issues that don't prevent publishing, but should be mentioned. */
export function listIssueWarnings(issues: readonly SnapshotValidationIssue[]): string[] {
  // Issues with an empty message are left out, since there would be nothing to show.
  return issues.filter((issue) => !isBlockingIssue(issue) && issue.message).map(({ message }) => message);
}
