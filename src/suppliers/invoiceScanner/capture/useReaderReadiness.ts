import { useEffect, useState } from "react";
import type { InvoiceReaderService } from "./useInvoiceReading";

export interface OfflinePreparation {
  status: "preparing" | "ready" | "incomplete" | "unsupported" | "unavailable";
  cachedCount: number;
  totalCount: number;
}

const PREPARING: OfflinePreparation = { status: "preparing", cachedCount: 0, totalCount: 0 };

/** Tells whether the reader is the one of the Android application, and whether it can read photos without a network. */
export function useReaderReadiness(service: InvoiceReaderService) {
  /** Undefined until the device has answered. */
  const [isNative, setIsNative] = useState<boolean>();
  const [offline, setOffline] = useState(PREPARING);
  useEffect(() => {
    let isInUse = true;
    setOffline(PREPARING);
    void prepareOffline(service).then((result) => isInUse && setOffline(result));
    void readIsNative(service).then((result) => isInUse && setIsNative(result));
    return () => {
      isInUse = false;
    };
  }, [service]);
  return { isNative, offline };
}

async function prepareOffline(service: InvoiceReaderService): Promise<OfflinePreparation> {
  const none = { cachedCount: 0, totalCount: 0 };
  if (!service.prepareOfflineOcrAssets) return { ...none, status: "unsupported" };
  try {
    const { ready, supported, requested, cachedCount = 0, totalCount = 0 } = await service.prepareOfflineOcrAssets();
    const missing = requested ? "incomplete" : "unavailable";
    return { cachedCount, totalCount, status: ready ? "ready" : supported ? missing : "unsupported" };
  } catch {
    return { ...none, status: "incomplete" };
  }
}

async function readIsNative(service: InvoiceReaderService): Promise<boolean> {
  try {
    return Boolean((await service.getNativeCapabilities?.())?.native);
  } catch {
    // Only the Android application can fail to answer. A browser always does.
    return true;
  }
}
