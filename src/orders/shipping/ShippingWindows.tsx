import { Suspense } from "react";
import { useStore } from "zustand";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { GuideBanner } from "./GuideBanner";
import { GuideObservationDialog } from "./GuideObservationDialog";
import { closeOrderShippingPanel } from "./orderShippingPanel";
import { ConnectAccount, Portal } from "./ShippingAccountWindows";
import type { ShippingDesk } from "./shippingDesk";

const OrderShippingPanel = lazyWindow(() => import("./OrderShippingPanel"));

/** What lies over the page while parcels are quoted, sent and printed. */
export function ShippingWindows({ desk }: { desk: ShippingDesk }) {
  return (
    <>
      <Panel desk={desk} />
      <OfflineNotice desk={desk} />
      <ConnectAccount desk={desk} />
      <Portal desk={desk} />
      <GuideObservationDialog desk={desk} />
      <GuideBanner desk={desk} />
    </>
  );
}

function Panel({ desk }: { desk: ShippingDesk }) {
  const panel = useStore(desk.state, (state) => state.panel);
  if (!panel) return null;
  return (
    <Suspense>
      <OrderShippingPanel desk={desk} panel={panel} onClose={() => closeOrderShippingPanel(desk)} />
    </Suspense>
  );
}

function OfflineNotice({ desk }: { desk: ShippingDesk }) {
  const isOpen = useStore(desk.state, ({ isOfflineNoticeOpen }) => isOfflineNoticeOpen);
  const close = () => desk.state.setState({ isOfflineNoticeOpen: false });
  return (
    <QuorviModal
      isOpen={isOpen}
      onClose={close}
      title="Envios sin conexion"
      backLayerId="orders:shipping-offline"
      backLayerLabel="Envios sin conexion"
      backLayerPriority={920}
    >
      <div className="grid gap-4">
        <p>La funcion de envios no esta disponible sin conexion a internet.</p>
        <QuorviPrimaryButton onClick={close}>Entendido</QuorviPrimaryButton>
      </div>
    </QuorviModal>
  );
}
