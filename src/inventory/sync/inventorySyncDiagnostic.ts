/*
 * Turns a failed edit into numbers, yes-or-no answers and a few fixed texts. It compares the
 * baseline that the editor opened, the patch that was asked for and the cloud's copy, and answers
 * null where that copy or a number is missing. The same builder, called with nothing, supplies the
 * template by which sanitizeInventorySyncDiagnostic reads a stored diagnostic. A member added to
 * the builder is therefore read back as well, but one that can be yes, no or unknown also has to
 * be listed in OPEN_ANSWERS.
 */
import { isRecord, toFields } from "../../core/rules/cloudValues";
import { hasSameContent } from "../../core/rules/fingerprint";
import { getProductBarcodeEntries, sumQuantities } from "../../core/rules/productCodes";
import { toText } from "../../core/rules/text";
import type { ProductPatch } from "../../goods/model/productRecord";
import { getVariantKey } from "../../goods/model/selectableVariants";
import { roundStock } from "../../goods/stock/availableStock";
import { isStockedByComponents } from "../../goods/stock/stockLots";
import { findAppendedStockLot, keepsPriorLots } from "./stockReceipt";

/** The steps of sending an edit, in their order. */
const PHASES = [
  "predecessor",
  "media-upload",
  "transaction-read",
  "transaction-classify",
  "stock-command",
  "product-edit",
  "transaction-write",
  "acknowledge",
] as const;

export type InventorySyncPhase = (typeof PHASES)[number];

interface FailedProductSync {
  baseline?: ProductPatch;
  patch?: ProductPatch;
  /** The cloud's copy. Missing if it hadn't been read yet. */
  current?: ProductPatch;
  phase?: InventorySyncPhase;
  isStockCommand?: boolean;
  error?: unknown;
}

type InventorySyncDiagnostic = ReturnType<typeof buildInventorySyncDiagnostic>;

/**
 * Describes why an edit didn't reach the cloud, for the person who helps the store. It consists of counts, sums and yes
 * or no. Names, prices and codes never leave the device with it.
 */
export function buildInventorySyncDiagnostic(failed: FailedProductSync) {
  // Nothing is required of the caller: an empty object gives a diagnostic with all its members,
  // which the sanitizer relies on.
  const { baseline = {}, patch = {}, current, phase, isStockCommand = false, error } = failed;
  return {
    schemaVersion: 1,
    domain: "inventory",
    phase: readPhase(phase),
    code: readCode(toText(toFields(error).message).match(/^\[(.*?)\]/)?.[1]),
    stockCommandRecognized: isStockCommand,
    currentDocumentPresent: current !== undefined,
    stock: compareStock(baseline, patch, current),
    lots: compareLots(baseline, patch, current),
    barcodes: compareCodes(baseline, patch, current),
    variants: compareVariants(baseline, patch, current),
    componentMode: {
      baseline: isStockedByComponents(baseline),
      remote: current ? isStockedByComponents(current) : null,
    },
  };
}

/**
 * A missing phase, or a text that isn't in PHASES, becomes transaction-classify. No foreign text
 * gets into the diagnostic this way.
 */
function readPhase(phase: unknown): InventorySyncPhase {
  return PHASES.find((known) => known === phase) ?? "transaction-classify";
}

/**
 * Lets only ING-00 to ING-10 through, since the text in a message's brackets could be anything.
 * "[ING-03] El stock" gives ING-03, while "[ING-11] El stock" gives the general code.
 */
function readCode(code: unknown): string {
  const text = toText(code);
  return /^ING-(0\d|10)$/.test(text) ? text : "inventory-sync-error";
}

/**
 * Number("") is 0, so a blank value would pass for a real zero. The text is checked first: "3"
 * gives 3, while blank text and "abc" give null.
 */
function readNumber(value: unknown): number | null {
  const number = toText(value).trim() ? Number(value) : Number.NaN;
  return Number.isFinite(number) ? number : null;
}

function compareStock(baseline: ProductPatch, patch: ProductPatch, current: ProductPatch | undefined) {
  const before = readNumber(baseline.stock);
  const requested = readNumber(patch.stock);
  // Differences are rounded before they are compared, as 0.3 - 0.1 isn't exactly 0.2 in floating
  // point. From 10 to 15 the delta is 5, and with a receipt of 5 units the remaining difference is
  // 0.
  const requestedDelta = before === null || requested === null ? null : roundStock(requested - before);
  const addedReceiptQuantity = readNumber(findAddedLot(baseline, patch)?.quantity);
  const isComparable = requestedDelta !== null && addedReceiptQuantity !== null;
  return {
    baseline: before,
    requested,
    remote: readNumber(current?.stock),
    requestedDelta,
    addedReceiptQuantity,
    deltaMatchesReceipt: isComparable ? roundStock(requestedDelta - addedReceiptQuantity) === 0 : null,
  };
}

const readLotId = ({ id }: { id: string }) => toText(id).trim();

/**
 * Goes by trimmed ids and passes over lots that have none. With its arguments swapped it lists the
 * lots that were removed, which is how compareLots uses it for removedCount.
 */
function listAddedLots({ stockLots: before = [] }: ProductPatch, { stockLots: after = [] }: ProductPatch) {
  const idsBefore = before.map(readLotId);
  return after.filter((lot) => readLotId(lot) && !idsBefore.includes(readLotId(lot)));
}

/**
 * Gives a lot only if exactly one was added. Among several it couldn't be told which one is the
 * receipt, so the members that depend on it stay null or false.
 */
function findAddedLot(baseline: ProductPatch, patch: ProductPatch) {
  const [lot, ...others] = listAddedLots(baseline, patch);
  return others.length === 0 ? lot : undefined;
}

function compareLots(baseline: ProductPatch, patch: ProductPatch, current: ProductPatch | undefined) {
  const addedLot = findAddedLot(baseline, patch);
  // Undefined if there is no single added lot, if the cloud wasn't read, or if its copy lacks the
  // lot. receiptAlreadyRemote is false in all three cases, and remoteCount tells whether the cloud
  // was read: null if not, 0 if it has no lots.
  const remoteLot = addedLot && current?.stockLots?.find((lot) => readLotId(lot) === readLotId(addedLot));
  return {
    baselineCount: baseline.stockLots?.length ?? 0,
    requestedCount: patch.stockLots?.length ?? 0,
    remoteCount: current ? (current.stockLots?.length ?? 0) : null,
    addedCount: listAddedLots(baseline, patch).length,
    removedCount: listAddedLots(patch, baseline).length,
    priorLotsUnchanged: keepsPriorLots(baseline, patch),
    appendShapeValid: findAppendedStockLot(baseline, patch) !== undefined,
    addedReceiptRemaining: readNumber(addedLot?.remaining),
    receiptAlreadyRemote: remoteLot !== undefined,
    remoteReceiptQuantity: readNumber(remoteLot?.quantity),
    receiptCreatedAtMatches: remoteLot ? remoteLot.createdAt === addedLot?.createdAt : null,
  };
}

function compareCodes(baseline: ProductPatch, patch: ProductPatch, current: ProductPatch | undefined) {
  // The entries hold the codes themselves, so only their number and the sum of their quantities go
  // out. One code with a quantity of 3 counts as 3 units.
  const before = getProductBarcodeEntries(baseline);
  const requested = getProductBarcodeEntries(patch);
  const remote = current && getProductBarcodeEntries(current);
  return {
    baselineCount: before.length,
    requestedCount: requested.length,
    remoteCount: remote ? remote.length : null,
    baselineUnits: sumQuantities(before),
    requestedUnits: sumQuantities(requested),
    remoteUnits: remote ? sumQuantities(remote) : null,
    primaryCodeChanged: toText(patch.barcode).trim() !== toText(baseline.barcode).trim(),
  };
}

function compareVariants(baseline: ProductPatch, patch: ProductPatch, current: ProductPatch | undefined) {
  // The keys are compared on the device, and just their number and the answers get into the
  // diagnostic.
  const listKeys = ({ variants = [] }: ProductPatch) => variants.map(getVariantKey);
  const keysBefore = listKeys(baseline);
  return {
    baselineCount: keysBefore.length,
    requestedCount: listKeys(patch).length,
    remoteCount: current ? listKeys(current).length : null,
    requestedIdsMatchBaseline: hasSameContent(listKeys(patch), keysBefore),
    remoteIdsMatchBaseline: current ? hasSameContent(listKeys(current), keysBefore) : null,
  };
}

/** Answers that can be yes, no or unknown. */
const OPEN_ANSWERS = [
  "stock.deltaMatchesReceipt",
  "lots.receiptCreatedAtMatches",
  "variants.remoteIdsMatchBaseline",
  "componentMode.remote",
];

/**
 * Reads a diagnostic that the outbox has kept, without anything that doesn't belong in it. Null for any other value.
 */
export function sanitizeInventorySyncDiagnostic(value: unknown): InventorySyncDiagnostic | null {
  const stored = toFields(value);
  const empty = buildInventorySyncDiagnostic({});
  const { schemaVersion, domain } = empty;
  // A diagnostic of another schema or domain isn't read in part, because its members could mean
  // something else.
  if (stored.schemaVersion !== schemaVersion || stored.domain !== domain) return null;
  const members = readMembers(empty, stored) as InventorySyncDiagnostic;
  // readMembers returns numbers, booleans, nulls and nested members, so the texts have to be laid
  // over its result. Each one is checked against its known values first.
  return { ...members, schemaVersion, domain, phase: readPhase(stored.phase), code: readCode(stored.code) };
}

/**
 * Walks through the template and not through the stored value. Names that the template lacks fall
 * away at every depth, and missing ones come out as null or false. The path holds just the direct
 * parent's name, enough for the single level of nesting that a diagnostic has.
 */
function readMembers(template: object, stored: Record<string, unknown>, path = ""): object {
  const members = Object.entries(template).map(([name, example]: [string, unknown]) => {
    const value = stored[name];
    if (isRecord(example)) return [name, readMembers(example, toFields(value), `${name}.`)];
    // These members are null in the empty template, which says nothing of their type, so without
    // the list they would be read as numbers. A stored null stays null, since Boolean(null) would
    // turn unknown into no.
    if (OPEN_ANSWERS.includes(path + name)) return [name, (value ?? null) === null ? null : Boolean(value)];
    return [name, typeof example === "boolean" ? Boolean(value) : readNumber(value)];
  });
  return Object.fromEntries(members);
}
