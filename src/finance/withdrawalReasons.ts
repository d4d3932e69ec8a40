import type { Fields } from "../core/rules/cloudValues";
import { asArray, firstText, toText } from "../core/rules/text";
import { readStoredJson, writeStored } from "../core/runtime/deviceStorage";

const MOST_REASONS = 30;

/** The reason for a withdrawal, from whichever field the record has it in. */
export function getWithdrawalReason({ note, reason, motive }: Fields): string {
  return firstText(note, reason, motive) || "Sin motivo";
}

/** Ignores spaces and letter case: "Arriendo" and "ARRIENDO " are the same. */
export const isSameReason = (one: string, other: string) => foldReason(one) === foldReason(other);

const foldReason = (reason: string) => reason.trim().toLocaleLowerCase("es-CO");

/** Keeps the first spelling of each reason. */
export function normalizeWithdrawalReasons(reasons: readonly unknown[]): string[] {
  const kept = new Map<string, string>();
  for (const reason of reasons.map((reason) => toText(reason).trim())) {
    if (reason && !kept.has(foldReason(reason))) kept.set(foldReason(reason), reason);
    if (kept.size === MOST_REASONS) break;
  }
  return [...kept.values()];
}

/** The reasons that the store has saved for withdrawals of capital. They stay on this device. */
export function readCapitalWithdrawalReasons(storeId: string): string[] {
  return normalizeWithdrawalReasons(asArray(readStoredJson(getStorageKey(storeId))));
}

export function saveCapitalWithdrawalReasons(storeId: string, reasons: readonly string[]): void {
  writeStored(getStorageKey(storeId), JSON.stringify(normalizeWithdrawalReasons(reasons)));
}

const getStorageKey = (storeId: string) => `quorvi-finance-capital-withdrawal-reasons:${storeId.trim() || "default"}`;
