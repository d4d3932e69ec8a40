/*
 * Shows which carrier a 99Envios quote belongs to, and nothing for other quotes. With a logo, the
 * badge is a button that opens a larger preview; without one, it is a plain icon in the carrier's
 * colour. The preview's open state lives in the badge.
 */
import { Truck } from "lucide-react";
import { useState } from "react";
import { toFields } from "../../core/rules/cloudValues";
import { getContrastTextColor } from "../../core/rules/colours";
import { toLowerText } from "../../core/rules/text";
import { type CarrierBrand, getQuoteCarrierBrand } from "../../shipping/carrierBrands";
import { QuorviModal } from "../../ui/modal/QuorviModal";

/** The carrier of the offer in the cart. */
export function CarrierBadge({ quote }: { quote: object | null }) {
  // Stays above the early returns, since React needs the same hooks in the same order on each
  // render.
  const [isOpen, setIsOpen] = useState(false);
  // The provider is compared in lower case, so "99Envios" and "99envios" both count.
  const brand = toLowerText(toFields(quote).provider) === "99envios" ? getQuoteCarrierBrand(quote) : null;
  if (!brand?.label) return null;
  const { label, logoUrl, accent } = brand;
  // Without a logo there is nothing to enlarge, so this is no button. The icon's colour is derived
  // from the accent to stay readable on it.
  if (!logoUrl) {
    return (
      <span
        role="img"
        title={`Transportadora: ${label}`}
        aria-label={`Transportadora: ${label}`}
        style={{ backgroundColor: accent, color: getContrastTextColor(accent) }}
        className="mr-2 grid size-9 shrink-0 place-items-center rounded-control"
      >
        <Truck size={18} aria-hidden />
      </span>
    );
  }
  return (
    <>
      <button
        type="button"
        title={`Ver logo de ${label}`}
        onClick={() => setIsOpen(true)}
        className="mr-2 grid size-11 shrink-0 place-items-center rounded-control border border-line bg-surface p-1"
      >
        <img src={logoUrl} alt={label} referrerPolicy="no-referrer" className="max-h-full object-contain" />
      </button>
      <LogoPreview brand={brand} isOpen={isOpen} onClose={() => setIsOpen(false)} />
    </>
  );
}

/**
 * Hands the open state and the close callback straight to the modal. The image has an empty
 * alternative text because the caption below already names the carrier, and a screen reader would
 * otherwise say it twice.
 */
function LogoPreview({ brand, ...modal }: { brand: CarrierBrand; isOpen: boolean; onClose: () => void }) {
  const { label, logoUrl } = brand;
  return (
    <QuorviModal
      {...modal}
      title={label}
      backLayerId="pos:shipping-carrier-logo-preview"
      backLayerLabel="Logo transportadora"
      backLayerPriority={960}
      maxWidth="sm:max-w-sm"
    >
      <figure className="grid justify-items-center gap-3">
        <img src={logoUrl} alt="" referrerPolicy="no-referrer" className="max-h-64 w-full object-contain" />
        <figcaption className="font-semibold">{label}</figcaption>
      </figure>
    </QuorviModal>
  );
}
