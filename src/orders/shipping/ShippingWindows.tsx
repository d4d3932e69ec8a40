/*
 * Gathers the windows of the shipping desk in one place and starts the two followers that work
 * alongside them. Each window gets the same desk and decides from its state whether to show, so a
 * page needs to mount this component just once per desk.
 */
import { Suspense, useEffect } from "react";
import { useStore } from "zustand";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import { followAutoGuideRequest } from "./guides/autoGuideRequest";
import { followGuideStatuses } from "./guides/followGuideStatuses";
import { GuideBanner } from "./guides/GuideBanner";
import { GuideObservationDialog } from "./guides/GuideObservationDialog";
import { GuidePrintWindows } from "./printing/GuidePrintWindows";
import { closeOrderShippingPanel } from "./quotes/shippingPanelState";
import { ConnectAccount, Portal } from "./ShippingAccountWindows";
import { OfflineNotice, ShippingInformation } from "./ShippingDialogs";
import type { ShippingDesk } from "./shippingDesk";

const OrderShippingPanel = lazyWindow(() => import("./quotes/OrderShippingPanel"));

/** What lies over the page while parcels are quoted, sent and printed, and what goes on by itself meanwhile. */
export function ShippingWindows({ desk }: { desk: ShippingDesk }) {
  // What the follower returns becomes the effect's cleanup, so another desk or an unmount ends it
  // before a new one starts.
  useEffect(() => followGuideStatuses(desk), [desk]);
  useEffect(() => followAutoGuideRequest(desk), [desk]);
  return (
    <>
      <Panel desk={desk} />
      <OfflineNotice desk={desk} />
      <ShippingInformation desk={desk} />
      <ConnectAccount desk={desk} />
      <Portal desk={desk} />
      <GuideObservationDialog desk={desk} />
      <GuidePrintWindows desk={desk} />
      <GuideBanner desk={desk} />
    </>
  );
}

/**
 * Mounts the lazily loaded quoting panel while the desk's state holds one, and unmounts it once
 * that is cleared.
 */
function Panel({ desk }: { desk: ShippingDesk }) {
  const panel = useStore(desk.state, (state) => state.panel);
  if (!panel) return null;
  // There is no fallback: nothing shows while the panel's code is loading.
  return (
    <Suspense>
      <OrderShippingPanel desk={desk} panel={panel} onClose={() => closeOrderShippingPanel(desk)} />
    </Suspense>
  );
}
