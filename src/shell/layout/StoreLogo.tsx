import type { StoreRecord } from "../../core/rules/accountRecords";
import { getLogoBackgroundColor } from "../../ui/images/logoFrame";
import { getStoreLogoAddress, StoreLogoView } from "../../ui/images/StoreLogoView";

/** The store's badge: its logo on the ground that it was made for, or Quorvi's on the store's colour. */
export function StoreLogo({ store, className = "" }: { store: StoreRecord | null; className?: string }) {
  const hasLogo = store !== null && getStoreLogoAddress(store) !== "";
  const backgroundColor = hasLogo ? getLogoBackgroundColor(store.customLogoBg || undefined) : undefined;
  const ground = backgroundColor === "transparent" ? "border border-line" : "bg-brand";
  return (
    <span className={`grid overflow-hidden rounded-sheet ${ground} ${className}`} style={{ backgroundColor }}>
      <StoreLogoView store={store} />
    </span>
  );
}
