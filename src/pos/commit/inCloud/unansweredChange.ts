import type { PosActions } from "../../sale/posShell";
import { isUnansweredError } from "./saleErrorMessages";

/** Collections of the cloud that a sale or an order can change. */
const COLLECTIONS = ["orders", "sales", "layaways", "finances", "inventory"] as const;

/** The search that waits for the network. It finds what all changes before it have done, so one is enough. */
let waiting = () => {};

/**
 * Looks for what the cloud has changed without an answer, and tells the other devices to: whoever asked for the change
 * may not ask again. Where the network failed, so does the search, and it is done once more when the network is back.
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
  const follow = () => {
    for (const collection of COLLECTIONS) void onRefreshRecords(collection);
    void onRemoteOperationalModulesChanged(COLLECTIONS, reason);
  };
  follow();
  window.removeEventListener("online", waiting);
  waiting = follow;
  window.addEventListener("online", follow, { once: true });
}
