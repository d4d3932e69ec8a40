import { useEffect, useRef, useState } from "react";
import type { PremiumBuilderSection } from "../../../store-design/builderSection";
import { getStandInClasses } from "../builderSections/SectionFrame";
import { CartButton, type CartButtonProps } from "./CartButton";

interface LooseCartButtonProps extends Omit<CartButtonProps, "className"> {
  /** Undefined when the store has no designed pages. Then the header always has a cart. */
  header?: PremiumBuilderSection<"header">;
}

/**
 * Shows the cart's button at the edge of the screen when the header's isn't visible: because the owner has hidden the
 * header or its cart, or because the header has scrolled away. So buyers can always order what is in the cart.
 */
export function LooseCartButton({ header, ...cart }: LooseCartButtonProps) {
  const [isPastHeader, setIsPastHeader] = useState(false);
  if (!header || cart.cartCount === 0) return null;
  const isEverywhere = isPastHeader || !header.visible || !header.settings.cartVisible;
  const devices = isEverywhere ? "" : getStandInClasses(header.responsive);
  return (
    <>
      {!header.settings.sticky && <HeaderPlace onPass={setIsPastHeader} />}
      {devices !== undefined && (
        <div className={`fixed right-4 bottom-[calc(1rem+env(safe-area-inset-bottom))] z-40 ${devices}`}>
          <CartButton {...cart} className="bg-(--premium-primary) text-(--premium-primary-contrast) shadow-lg" />
        </div>
      )}
    </>
  );
}

/** An invisible element as high as a header with an announcement. It reports whether the buyer has scrolled past it. */
function HeaderPlace({ onPass }: { onPass: (isPast: boolean) => void }) {
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!place.current) return;
    const observer = new IntersectionObserver((changes) => onPass(changes.at(-1)?.isIntersecting === false));
    observer.observe(place.current);
    return () => observer.disconnect();
  }, [onPass]);
  return <div ref={place} aria-hidden className="pointer-events-none absolute top-0 left-0 h-32 w-px" />;
}
