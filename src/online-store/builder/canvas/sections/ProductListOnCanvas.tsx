import { use, useMemo } from "react";
import type { PremiumBuilderSection } from "../../../../store-design/builderSection";
import { SectionHeading, StoreSection } from "../../../storefront/sections/StoreSection";
import { StoreLook } from "../../../storefront/storeLook";
import { selectPremiumCollectionProducts } from "../../../storefront/viewData/shownProducts";
import { PremiumProductCardPreview } from "../PremiumProductCardPreview";
import type { CanvasContentsProps } from "./canvasContents";
import { StoreOwnSection } from "./StoreOwnSection";

/** Draws a list of products. An empty list shows one placeholder. */
export function ProductListOnCanvas(props: CanvasContentsProps) {
  const { settings } = props.section as PremiumBuilderSection<"catalog">;
  const { products } = props.shop;
  const { featuredProductIds } = props.store.config.sections;
  const isEmpty = useMemo(
    () => selectPremiumCollectionProducts(products, settings, featuredProductIds).length === 0,
    [products, settings, featuredProductIds],
  );
  const look = use(StoreLook);
  if (isEmpty) {
    return (
      <StoreSection>
        <SectionHeading title={settings.title} />
        <div className="w-1/2 max-w-72">
          <PremiumProductCardPreview product={{ name: "Producto premium" }} design={look} />
        </div>
      </StoreSection>
    );
  }
  // Buyers can change the order and the layout themselves, so the list reads the owner's choice only when it opens.
  const { defaultSort, layout } = settings.collectionConfig;
  // The catalog counts its columns whenever it is drawn. A shelf is only drawn for changes of its own, so it has to
  // open again.
  const { type, responsive } = props.section;
  const columns = type === "featuredProducts" && responsive[props.design.device].columns;
  return <StoreOwnSection key={`${defaultSort} ${layout} ${columns}`} {...props} />;
}
