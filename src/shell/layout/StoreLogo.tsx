import type { StoreRecord } from "../../core/rules/accountRecords";
import { getLogoGroundColor } from "../../ui/images/logoFrame";
import { getStoreLogoAddress, StoreLogoView } from "../../ui/images/StoreLogoView";

/** The store's badge: its logo on the ground that it was made for, or Quorvi's on the store's colour. */
export function StoreLogo({ store, className = "" }: { store: StoreRecord | null; className?: string }) {
  const hasLogo = store !== null && getStoreLogoAddress(store) !== "";
  return (
    <span
      className={`grid overflow-hidden rounded-sheet ${hasLogo ? "border border-line" : "bg-brand"} ${className}`}
      style={{ backgroundColor: hasLogo ? getLogoGroundColor(store.customLogoBg || undefined) : undefined }}
    >
      <StoreLogoView store={store} />
    </span>
  );
}
