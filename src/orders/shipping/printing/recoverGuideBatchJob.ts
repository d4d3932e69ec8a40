import { useEffect } from "react";
import { useStore } from "zustand";
import { subscribeNativeAppResume } from "../../../core/native/appState";
import { stopNativeFileOperationGuard } from "../../../core/native/guards";
import { hasGuideJobProgress } from "../../../core/runtime/guideJobProgress";
import type { ShippingDesk } from "../shippingDesk";
import { loadGuideBatchJob, removeGuideBatchJob } from "./guideBatchJob";

const SETTLING_MS = 250;

/** Puts away what is left of a batch during which the application was closed. Its guides are printed with the next one. */
export function recoverGuideBatchJob({ shell }: ShippingDesk): void {
  const { settings, actions } = shell.getState();
  const job = hasGuideJobProgress() ? null : loadGuideBatchJob(settings.activeStoreId);
  if (!job) return;
  removeGuideBatchJob(job);
  void stopNativeFileOperationGuard().catch(() => {});
  if (job.stage === "file_saved") {
    const text =
      "El PDF de guias ya estaba guardado. Se libero la confirmacion pendiente para evitar que vuelva a abrirse en bucle.";
    actions.showNotification(text, "warning");
  }
}

/** Continues a batch that was cut short, once the page has settled and whenever somebody comes back to it. */
export function useGuideBatchRecovery(desk: ShippingDesk): void {
  const orderCount = useStore(desk.shell, ({ data }) => data.orders.length);
  const isOnline = useStore(desk.shell, ({ settings }) => settings.isOnline);
  // biome-ignore lint/correctness/useExhaustiveDependencies: either of them shows that the page is still settling
  useEffect(() => {
    const timer = setTimeout(() => recoverGuideBatchJob(desk), SETTLING_MS);
    return () => clearTimeout(timer);
  }, [desk, orderCount, isOnline]);
  useEffect(() => {
    const subscription = subscribeNativeAppResume(() => recoverGuideBatchJob(desk));
    return () => void subscription.then((unsubscribe) => unsubscribe());
  }, [desk]);
}
