import { useState } from "react";
import type { StoreRecord } from "../../core/rules/accountRecords";

/** The store's own logo, or Quorvi's while it has none or it can't be loaded. */
export function StoreLogo({ store, className = "" }: { store: StoreRecord | null; className?: string }) {
  const logo = store?.customLogo ?? "";
  const [failedLogo, setFailedLogo] = useState("");
  const shown = logo && logo !== failedLogo ? logo : "/pwa-icon-192-v10.png";
  const ground = logo && store?.customLogoBg !== "transparent" ? "bg-[#000]" : "";
  return (
    <img
      src={shown}
      alt={shown === logo ? "Logo" : "Quorvi"}
      onError={() => setFailedLogo(logo)}
      className={`rounded-sheet object-contain ${ground} ${className}`}
    />
  );
}
