import { useState } from "react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { getLogoBackgroundColor } from "../../ui/images/logoFrame";
import { QuorviEmblem } from "../../ui/QuorviEmblem";

const ICON = "/pwa-icon-192-v10.png";

/** The store's own logo, or Quorvi's while it has none or it can't be loaded. */
export function StoreLogo({ store, className = "" }: { store: StoreRecord | null; className?: string }) {
  const logo = store?.customLogo ?? "";
  const [failed, setFailed] = useState<string[]>([]);
  const shown = [logo, ICON].find((source) => source && !failed.includes(source));
  if (!shown) {
    return (
      <span className={`inline-grid rounded-sheet bg-[#000000] p-1.5 ${className}`}>
        <QuorviEmblem />
      </span>
    );
  }
  const backgroundColor = logo && getLogoBackgroundColor(store?.customLogoBg || undefined);
  return (
    <img
      src={shown}
      alt={shown === logo ? "Logo" : "Quorvi"}
      onError={() => setFailed([...failed, shown])}
      style={{ backgroundColor }}
      className={`rounded-sheet object-contain ${backgroundColor === "transparent" ? "border border-line" : ""} ${className}`}
    />
  );
}
