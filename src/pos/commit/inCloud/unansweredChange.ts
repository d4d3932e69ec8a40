import type { PosActions } from "../../sale/posShell";
import { isUnansweredError } from "./saleErrorMessages";

/** Collections of the cloud that a sale or an order can change. */
const COLLECTIONS = ["orders", "sales", "layaways", "finances", "inventory"] as const;

/** The look that waits for the network. It finds what all changes before it have done, so one is enough. */
let waiting = () => {};

/**
 * The cloud may have done it all the same, and whoever asked for it may not ask again: this device looks for what changed,
 * and the others are told to. Where the network failed, so does that: it is done once more when the network is back.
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
