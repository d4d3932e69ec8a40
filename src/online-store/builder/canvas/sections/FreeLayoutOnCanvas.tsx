import { use, useMemo } from "react";
import type { PremiumBuilderSection } from "../../../../store-design/builderSection";
import { FreeProducts, selectFreeProducts } from "../../../storefront/builderSections/SellingSections";
import type { ProductCollectionPlace } from "../../../storefront/layout/layoutDrawing";
import { PremiumBuilderLayoutRenderer } from "../../../storefront/layout/PremiumBuilderLayoutRenderer";
import { StoreLook } from "../../../storefront/storeLook";
import { PremiumProductCardPreview } from "../PremiumProductCardPreview";
import type { CanvasContentsProps } from "./canvasContents";

/** Also shows the places that are still empty. */
export function FreeLayoutOnCanvas({ section, store, shop, design }: CanvasContentsProps) {
  const { id, settings } = section as PremiumBuilderSection<"layout">;
  const look = use(StoreLook);
  const renderPremiumCanvasProductCollection = useMemo(() => {
    const { products, shelf } = shop;
    return (place: ProductCollectionPlace) => (
      <div data-premium-builder-layout-products="true">
        {selectFreeProducts(products, place, store).length > 0 ? (
          <FreeProducts {...{ id, place, store, products, shelf }} />
        ) : (
          <div className="w-1/2 max-w-72">
            <PremiumProductCardPreview product={{}} design={look} />
          </div>
        )}
      </div>
    );
  }, [id, store, shop, look]);
  return (
    <div className="bg-white">
      <PremiumBuilderLayoutRenderer
        value={settings.layoutTree}
        designSystem={design.system}
        breakpoint={design.device}
        mode="canvas"
        renderProductCollection={renderPremiumCanvasProductCollection}
      />
    </div>
  );
}
