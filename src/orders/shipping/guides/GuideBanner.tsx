/*
 * Chooses one banner about guide generation from the desk's state and the orders.
 * `findBannerRequest` picks the request, `describeGuideBanner` turns it into content or nothing,
 * and dismissing writes back to the state that both draw on.
 */
import { useMemo } from "react";
import { useStore } from "zustand";
import type { ShippingDesk } from "../shippingDesk";
import { GuideGenerationBanner } from "./GuideGenerationBanner";
import { describeGuideBanner } from "./guideBannerContent";
import { retryGuideRequest } from "./retryGuideRequest";
import { findBannerRequest } from "./unfinishedGuideRequests";

/** Tells how the last guide turned out. */
export function GuideBanner({ desk }: { desk: ShippingDesk }) {
  const orders = useStore(desk.shell, ({ data }) => data.orders);
  const state = useStore(desk.state);
  const { lastFailure } = state;
  // Searched again only when the orders or the last failure change, although other changes of the
  // desk's state render this too.
  const request = useMemo(() => findBannerRequest(orders, lastFailure), [orders, lastFailure]);
  const banner = describeGuideBanner(state, request);
  if (!banner) return null;
  const { key, canRetry, ...content } = banner;
  const dismiss = () => {
    // A completion notice is dismissed by itself: the last failure and the remembered key stay
    // untouched, so a banner about those can follow.
    if (state.completionNotice) {
      desk.state.setState({ completionNotice: null });
      return;
    }
    // Another order's guide may need somebody too.
    desk.state.setState({ dismissedBannerKey: key, lastFailure: null });
  };
  return (
    <GuideGenerationBanner
      {...content}
      onRetry={canRetry ? () => retryGuideRequest(desk) : undefined}
      onDismiss={dismiss}
    />
  );
}
