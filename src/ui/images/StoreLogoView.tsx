import { useState } from "react";
import { toFields } from "../../core/rules/cloudValues";
import { normalizeHexColor } from "../../core/rules/colours";
import { toText } from "../../core/rules/text";
import { QuorviEmblem } from "../QuorviEmblem";
import { DEFAULT_TINT } from "./logoFrame";

/** The logo's fields, of a store's record or of the form that changes it. */
interface LogoHolder {
  customLogo?: unknown;
  customLogoAsset?: unknown;
  customLogoTintEnabled?: unknown;
  customLogoTintColor?: unknown;
}

interface StoreLogoViewProps {
  store: LogoHolder | null;
  className?: string;
}

const ICON = "/pwa-icon-192-v10.png";

/** The logo's address; empty for a store without one. */
export function getStoreLogoAddress({ customLogo, customLogoAsset }: LogoHolder): string {
  return toText(customLogo) || toText(toFields(customLogoAsset).url);
}

/** The store's own logo without its ground, or Quorvi's while it has none or it can't be loaded. */
export function StoreLogoView({ store, className = "size-full" }: StoreLogoViewProps) {
  const logo = store ? getStoreLogoAddress(store) : "";
  const [failed, setFailed] = useState<string[]>([]);
  const shown = [logo, ICON].find((address) => address && !failed.includes(address));
  if (!shown) {
    return (
      <span className={`inline-grid bg-[#000000] p-1.5 ${className}`}>
        <QuorviEmblem />
      </span>
    );
  }
  if (shown === logo && store?.customLogoTintEnabled) {
    const mask = `url(${JSON.stringify(logo)}) center / 100% 100% no-repeat`;
    const backgroundColor = normalizeHexColor(store.customLogoTintColor) || DEFAULT_TINT;
    return <span role="img" aria-label="Logo" className={className} style={{ backgroundColor, mask }} />;
  }
  return (
    <img
      src={shown}
      alt={shown === logo ? "Logo" : "Quorvi Logo"}
      onError={() => setFailed([...failed, shown])}
      className={`object-contain ${className}`}
    />
  );
}
