import { useState } from "react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { getLogoBackgroundColor } from "../../ui/images/logoFrame";

/** The store's own logo, or Quorvi's while it has none or it can't be loaded. */
export function StoreLogo({ store, className = "" }: { store: StoreRecord | null; className?: string }) {
  const logo = store?.customLogo ?? "";
  const [failedLogo, setFailedLogo] = useState("");
  const shown = logo && logo !== failedLogo ? logo : "/pwa-icon-192-v10.png";
  const backgroundColor = logo && getLogoBackgroundColor(store?.customLogoBg || undefined);
  return (
    <img
      src={shown}
      alt={shown === logo ? "Logo" : "Quorvi"}
      onError={() => setFailedLogo(logo)}
      style={{ backgroundColor }}
      className={`rounded-sheet object-contain ${backgroundColor === "transparent" ? "border border-line" : ""} ${className}`}
    />
  );
}
