import { memo, Suspense, useEffect } from "react";
import { waitForIdlePage } from "../../../core/runtime/idlePage";
import { QuorviLoadingSpinner } from "../../../ui/controls/QuorviLoadingSpinner";
import { lazyWindow } from "../../../ui/modal/lazyWindow";
import type { ProductDetailProps } from "../storefrontProps";

const ProductDetail = lazyWindow(() => import("./detail/ProductDetail"));

/** The catalog's own photos come first: on a slow line this would be in their way. */
const PHOTOS_FIRST_MS = 4_000;

/** The product that a buyer opened. Its code comes while the page rests, or else with the first one. */
export const PublicProductDetailSheet = memo(function PublicProductDetailSheet(props: ProductDetailProps) {
  const { product } = props;
  useEffect(() => {
    const timer = setTimeout(() => void loadWhenIdle(), PHOTOS_FIRST_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    product && (
      <Suspense fallback={<Loading />}>
        <ProductDetail {...props} product={product} />
      </Suspense>
    )
  );
});

/** Where it fails, the code is asked for again when a product opens. */
async function loadWhenIdle(): Promise<void> {
  await waitForIdlePage({ limitMs: 5_000, fallbackMs: 0 });
  await ProductDetail.loadAhead().catch(() => {});
}

function Loading() {
  return (
    <div role="status" className="fixed inset-0 z-300 grid place-items-center bg-shade">
      <QuorviLoadingSpinner trackClassName="text-[#ffffff]/30" indicatorClassName="text-[#ffffff]" />
    </div>
  );
}
