import type { PosActions } from "../sale/posShell";
import { isUnansweredError } from "./saleErrorMessages";

/** All that a sale or an order can change in the cloud. */
const COLLECTIONS = ["orders", "sales", "layaways", "finances", "inventory"] as const;

/**
 * The cloud may have done it all the same, and whoever asked for it may not ask again: this device looks for what changed,
 * and the others are told to.
 */
export function followUnansweredChange(
  {
    onRefreshRecords,
    onRemoteOperationalModulesChanged,
  }: Pick<PosActions, "onRefreshRecords" | "onRemoteOperationalModulesChanged">,
  error: unknown,
  reason: string,
): void {
  if (!isUnansweredError(error)) return;
  for (const collection of COLLECTIONS) void onRefreshRecords(collection);
  void onRemoteOperationalModulesChanged(COLLECTIONS, reason);
}
