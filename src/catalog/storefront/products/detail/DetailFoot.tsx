/*
 * Closes the scrolling part of both detail styles with the payment strip and the rail of
 * recommended products. It holds no state: it passes on the props of the detail view, including
 * the current product and the callbacks that open another product or the wider list.
 */
import { AcceptedPaymentsStrip } from "../../merchandising/AcceptedPaymentsStrip";
import { PublicBestSellersRail } from "../../merchandising/PublicBestSellersRail";
import type { OpenDetailProps } from "./openDetail";

/** Shows the accepted payments, and other products that the buyer may like. */
export function DetailFoot(props: OpenDetailProps) {
  return (
    <>
      <AcceptedPaymentsStrip
        showAllPaymentMethods={props.showAllPaymentMethods}
        showCashOnDelivery={props.showCashOnDelivery}
        compact
      />
      <PublicBestSellersRail
        items={props.recommendedProducts}
        currentProduct={props.product}
        restaurantMode={props.restaurantMode}
        watermarkSettings={props.watermarkSettings}
        onOpenProduct={props.onOpenRecommendedProduct}
        onViewMoreProducts={props.onViewMoreProducts}
      />
    </>
  );
}
