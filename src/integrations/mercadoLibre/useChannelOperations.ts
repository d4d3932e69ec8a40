import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { MercadoLibreClient } from "../../core/backend/mercadoLibreClient";
import type { MercadoLibreConnectionStatus } from "../../core/backend/mercadoLibreRecords";
import type { ShowNotification } from "../../ui/feedback/notification";
import { useOperations } from "../useOperations";

/** The store that a request is about. */
export interface ChannelPlace {
  ownerUid: string;
  storeId: string;
}

interface ChannelOperationSettings {
  client: Pick<MercadoLibreClient, "getStatus">;
  place: ChannelPlace;
  showNotification: ShowNotification;
}

/** Runs a request to the marketplace. Resolves to undefined when it failed, after telling the person. */
export type RunOperation = <Answer>(
  key: string,
  request: () => Promise<Answer>,
  successText?: string,
) => Promise<Answer | undefined>;

/**
 * Provides the state of the channel and runs one operation at a time. After each operation the state is read again in
 * the background.
 */
export function useChannelOperations({ client, place, showNotification }: ChannelOperationSettings) {
  const [status, setStatus] = useState<MercadoLibreConnectionStatus>();
  const [loadState, setLoadState] = useState<"loading" | "ready" | "error">("loading");
  const operations = useOperations(showNotification);
  const { busyKey, errorText, setErrorText, tellFailure } = operations;
  const latestRead = useRef(0);

  /** Reads the state. Answers to earlier requests are ignored, and so is every answer after the panel was closed. */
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
        // The state is read again, because the marketplace may be unreachable. Then stock that is shown as up to date
        // no longer is.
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
