import { isRecord } from "../../../core/rules/cloudValues";
import { firstText, slugify, toText } from "../../../core/rules/text";
import { readStored, readStoredJson, removeStored, writeStored } from "../../../core/runtime/deviceStorage";
import { readLocalDb, writeLocalDb } from "../../../local-first/localTransaction";
import type { LocalTransaction } from "../../../local-first/localWork";

/*
 * Keeps designs in the device's database, which also has room for large ones. They are stored as texts, and nothing here
 * depends on their contents, so that a store's designs can be deleted without loading the designer's code.
 */

const HISTORY_KEY_PREFIX = "quorvi:premium-builder-history:v1:";
const MAX_KEPT = 8;
/**
 * How many earlier days keep their last design, besides the newest designs. Without them, an afternoon's saves would
 * push out the design that somebody wants back a week later.
 */
const EARLIER_DAYS = 3;

/** What tells the stores on one device apart. The first field that isn't empty is used. */
export interface PremiumHistoryScope {
  storeId?: string;
  catalogId?: string;
  slug?: string;
  publicSlug?: string;
  storeName?: string;
}

export function getPremiumBuilderHistoryKey(scope?: PremiumHistoryScope | string): string {
  const { storeId, catalogId, slug, publicSlug, storeName }: PremiumHistoryScope = isRecord(scope) ? scope : {};
  const name = isRecord(scope) ? firstText(storeId, catalogId, slug, publicSlug, storeName) : scope;
  return HISTORY_KEY_PREFIX + (slugify(name) || "default");
}

interface StoredDesign {
  id: string;
  createdAt: string;
}

interface KeptDesign {
  key: string;
  createdAt: string;
  text: string;
}

const getDesignKey = (historyKey: string, id: string) => `${historyKey}:${id}`;
const getClosingKey = (historyKey: string) => `${historyKey}:closing`;
const getRefusedKey = (historyKey: string) => `${historyKey}:refused`;

/**
 * Stores a design at once for a page that may be closing, since the database would be too slow. The next
 * `readKeptDesigns` moves it into the database.
 */
export function keepDesignAtOnce(historyKey: string, design: StoredDesign): void {
  writeStored(getClosingKey(historyKey), JSON.stringify(design));
}

/**
 * Stores a design, and deletes old ones except the newest and the last one of each of a few earlier days. A design that
 * is written again under its id replaces the former one.
 */
export async function keepDesign(historyKey: string, design: StoredDesign): Promise<void> {
  const key = getDesignKey(historyKey, design.id);
  const kept: KeptDesign = { key, createdAt: design.createdAt, text: JSON.stringify(design) };
  await writeLocalDb(["settings"], async (transaction) => {
    const isNew = !(await transaction.get("settings", key));
    await transaction.put("settings", kept);
    if (!isNew) return;
    const tooOld = listTooOld(await listKept(transaction, historyKey));
    await Promise.all(tooOld.map((old) => transaction.delete("settings", old.key)));
  });
  if (readStored(getClosingKey(historyKey)) === kept.text) removeStored(getClosingKey(historyKey));
}

function listTooOld(kept: readonly KeptDesign[]): KeptDesign[] {
  const getDay = ({ createdAt }: KeptDesign) => new Date(createdAt).toDateString();
  const days = new Set(kept.slice(0, MAX_KEPT).map(getDay));
  const mostDays = days.size + EARLIER_DAYS;
  return kept.slice(MAX_KEPT).filter((design) => {
    const isLastOfDay = !days.has(getDay(design)) && days.size < mostDays;
    days.add(getDay(design));
    return !isLastOfDay;
  });
}

/**
 * Returns the stored designs, newest first. One that can't be read any more becomes null, so that the others are still
 * found.
 */
export async function readKeptDesigns(historyKey: string): Promise<unknown[]> {
  const closing = readStoredJson(getClosingKey(historyKey)) as StoredDesign | undefined;
  if (closing) await keepDesign(historyKey, closing);
  const kept = await readLocalDb(["settings"], (transaction) => listKept(transaction, historyKey));
  return kept.map(({ text }) => {
    try {
      return JSON.parse(text) as unknown;
    } catch {
      return null;
    }
  });
}

/** Remembers that the owner doesn't want to continue with the unsaved design of this time. */
export function refuseLostDesign(historyKey: string, createdAt: string): void {
  writeStored(getRefusedKey(historyKey), createdAt);
}

export const readRefusedTime = (historyKey: string): string => readStored(getRefusedKey(historyKey)) ?? "";

export async function forgetKeptDesign(historyKey: string, id: string): Promise<void> {
  removeStored(getClosingKey(historyKey));
  await writeLocalDb(["settings"], (transaction) => transaction.delete("settings", getDesignKey(historyKey, id)));
}

export async function forgetKeptDesigns(historyKey: string): Promise<void> {
  removeStored(getClosingKey(historyKey));
  removeStored(getRefusedKey(historyKey));
  await writeLocalDb(["settings"], async (transaction) => {
    const kept = await listKept(transaction, historyKey);
    await Promise.all(kept.map(({ key }) => transaction.delete("settings", key)));
  });
}

/** Deletes the designs of a store that is removed from the device. */
export async function forgetStoreDesigns(storeId: string): Promise<void> {
  const historyKey = getPremiumBuilderHistoryKey(storeId);
  removeStored(historyKey);
  await forgetKeptDesigns(historyKey);
}

async function listKept(transaction: LocalTransaction, historyKey: string): Promise<KeptDesign[]> {
  const kept = await transaction.listBetween<KeptDesign>("settings", `${historyKey}:`, `${historyKey}:\uffff`);
  return kept.sort((one, other) => toText(other.createdAt).localeCompare(toText(one.createdAt)));
}
