import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { MercadoLibreClient } from "../../core/backend/mercadoLibreClient";
import type { MercadoLibreConnectionStatus } from "../../core/backend/mercadoLibreRecords";
import type { ShowNotification } from "../../ui/feedback/notification";
import { useOperations } from "../useOperations";

/** Which store a request is about. */
export interface ChannelPlace {
  ownerUid: string;
  storeId: string;
}

interface ChannelOperationSettings {
  client: Pick<MercadoLibreClient, "getStatus">;
  place: ChannelPlace;
  showNotification: ShowNotification;
}

/** How a request to the marketplace went: nothing when it failed, which the person has read by then. */
export type RunOperation = <Answer>(
  key: string,
  request: () => Promise<Answer>,
  successText?: string,
) => Promise<Answer | undefined>;

/** How the channel stands, and one operation at a time on it. After each the status is read again, without a word. */
export function useChannelOperations({ client, place, showNotification }: ChannelOperationSettings) {
  const [status, setStatus] = useState<MercadoLibreConnectionStatus>();
  const [loadState, setLoadState] = useState<"loading" | "ready" | "error">("loading");
  const operations = useOperations(showNotification);
  const { busyKey, errorText, setErrorText, tellFailure } = operations;
  const latestRead = useRef(0);

  /** Only the newest answer counts, and none once the panel is closed. */
  const readStatus = async (onFailure?: (error: unknown) => void) => {
    latestRead.current++;
    const read = latestRead.current;
    try {
      const answer = checkStatus(await client.getStatus({ ...place }));
      if (read !== latestRead.current) return;
      setStatus(answer);
      setLoadState("ready");
    } catch (error) {
      if (read === latestRead.current) onFailure?.(error);
    }
  };

  const load = () => {
    setStatus(undefined);
    setLoadState("loading");
    setErrorText("");
    return readStatus((error) => {
      setLoadState("error");
      tellFailure(error, "No fue posible comprobar la conexion con Mercado Libre.");
    });
  };
  const loadAtFirst = useEffectEvent(load);
  useEffect(() => {
    void loadAtFirst();
    return () => void latestRead.current++;
  }, []);

  const run: RunOperation = (key, request, success) => {
    const ask = () =>
      request().catch((error) => {
        // Often the marketplace is out of reach: then stock that is shown as equal no longer is.
        void readStatus();
        throw error;
      });
    return operations.run(key, { success, fallback: OPERATION_FAILED }, ask, () => readStatus());
  };

  return { status, loadState, errorText, busyKey, load, run, clearError: () => setErrorText("") };
}

const OPERATION_FAILED = "No fue posible completar la operacion con Mercado Libre.";

function checkStatus(answer: Partial<MercadoLibreConnectionStatus> | undefined): MercadoLibreConnectionStatus {
  const { ok, connection, publications, issues } = answer ?? {};
  if (ok !== true || !connection || !["connected", "disconnected"].includes(connection.status)) {
    throw new Error("Mercado Libre devolvio un estado incompleto.");
  }
  return { ok, connection, publications: publications ?? [], issues: issues ?? [] };
}
