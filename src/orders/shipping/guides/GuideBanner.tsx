import { useEffect, useMemo } from "react";
import { useStore } from "zustand";
import type { ShippingDesk } from "../shippingDesk";
import { keepDismissedBanner } from "./dismissedBanner";
import { followGuides } from "./followGuideStatuses";
import { GuideGenerationBanner } from "./GuideGenerationBanner";
import { describeGuideBanner } from "./guideBannerContent";
import { retryGuideRequest } from "./repeatedRequests";
import { findBannerRequest } from "./unfinishedGuideRequests";

/** Follows the guides that are being made, and tells how the last one turned out. */
export function GuideBanner({ desk }: { desk: ShippingDesk }) {
  useEffect(() => followGuides(desk), [desk]);
  const orders = useStore(desk.shell, ({ data }) => data.orders);
  const state = useStore(desk.state);
  const { lastFailure } = state;
  const request = useMemo(() => findBannerRequest(orders, lastFailure), [orders, lastFailure]);
  const banner = describeGuideBanner(state, request);
  if (!banner) return null;
  const { key, canRetry, ...content } = banner;
  const dismiss = () => {
    if (state.completionNotice) {
      desk.state.setState({ completionNotice: null });
      return;
    }
    // Another order's guide may need somebody too.
    desk.state.setState({ dismissedBannerKey: key, lastFailure: null });
    keepDismissedBanner(desk.shell.getState().settings.activeStoreId, key);
  };
  return (
    <GuideGenerationBanner
      {...content}
      onRetry={canRetry ? () => retryGuideRequest(desk) : undefined}
      onDismiss={dismiss}
    />
  );
}
