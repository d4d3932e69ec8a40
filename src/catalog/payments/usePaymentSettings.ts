import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { CatalogClient } from "../../core/backend/catalogClient";
import { firstText } from "../../core/rules/text";
import { layChanges } from "../../store-settings/layChanges";
import type { ShowNotification } from "../../ui/feedback/notification";
import {
  type CatalogPaymentAdjustment,
  type CatalogPaymentSettings,
  stampSurchargeAcknowledgements,
} from "./checkoutSettings";
import { hasPaymentChanges, usePaymentDraft } from "./paymentDraft";
import { type CatalogPaymentOverview, readPaymentOverview } from "./paymentOverview";
import type { GatewayId } from "./paymentProviders";

export interface PaymentSettingsSource {
  /** Otherwise nothing is loaded. */
  active: boolean;
  client: CatalogClient;
  ownerUid: string;
  storeId: string;
  canManage: boolean;
  showNotification: ShowNotification;
  /** For the general save: a new function each time that it changes, and none when there is nothing to save with. */
  onSaveRegistration: (save?: () => Promise<boolean>) => void;
}

interface PanelState {
  loadState: "idle" | "loading" | "ready" | "error";
  overview: CatalogPaymentOverview;
  /** Why the last load or operation failed. */
  error: string;
  /** The operation that runs, as its button knows it: one at a time. */
  busyKey: string;
}

type RunPaymentOperation = (
  busyKey: string,
  action: () => Promise<unknown>,
  successMessage?: string,
) => Promise<boolean>;

/**
 * How one store takes its buyers' money: the component that calls this belongs to that store alone, so that no late answer
 * reaches another's. Switches and surcharges wait for the general save, over whatever the cloud has by then; operations go to
 * the cloud at once.
 */
export function usePaymentSettings(source: PaymentSettingsSource) {
  const { active, client, ownerUid, storeId, canManage, showNotification, onSaveRegistration } = source;
  const place = { ownerUid, storeId };
  const [state, setState] = useState<PanelState>(() => ({
    loadState: "idle",
    overview: readPaymentOverview(undefined),
    error: "",
    busyKey: "",
  }));
  const patch = (changes: Partial<PanelState>) => setState((current) => ({ ...current, ...changes }));
  const { overview } = state;
  const kept = usePaymentDraft(({ changes }) => (changes?.storeId === storeId ? changes : undefined));
  const isDirty = usePaymentDraft((draft) => hasPaymentChanges(draft, storeId));
  const settings = kept ? layChanges(kept.settings, kept.baseline, overview.settings) : overview.settings;
  const lastLoad = useRef(0);
  const runningKey = useRef("");

  const load = async ({ isBackground = false } = {}) => {
    const number = ++lastLoad.current;
    patch(isBackground ? { error: "" } : { error: "", loadState: "loading" });
    try {
      const answer = await client.getConnections(place);
      if (number === lastLoad.current) patch({ overview: readPaymentOverview(answer), loadState: "ready" });
    } catch (failure) {
      if (number !== lastLoad.current) return;
      const error = describeFailure(failure, "No se pudieron consultar los metodos de pago.");
      // Whoever is in the middle of something keeps it. Without anything to show, only another try helps.
      setState((current) => {
        const hasPanel = isBackground && current.loadState === "ready";
        return { ...current, error, loadState: hasPanel ? "ready" : "error" };
      });
    }
  };

  const begin = (busyKey: string) => {
    runningKey.current = busyKey;
    patch({ busyKey, ...(busyKey && { error: "" }) });
  };

  const run: RunPaymentOperation = async (busyKey, action, successMessage) => {
    if (runningKey.current || !canManage) return false;
    begin(busyKey);
    try {
      await action();
      if (successMessage) showNotification(successMessage);
      await load({ isBackground: true });
      return true;
    } catch (failure) {
      const error = describeFailure(failure, "No fue posible completar la operacion.");
      patch({ error });
      showNotification(error, "error");
      return false;
    } finally {
      begin("");
    }
  };

  /** Whoever asks for it tells why it failed. */
  const saveCatalogPaymentSettings = async (): Promise<boolean> => {
    if (!isDirty || !kept) return false;
    if (!canManage) throw new Error("No tienes permisos para guardar los metodos de pago.");
    if (runningKey.current) throw new Error("Espera a que termine la operacion actual.");
    begin("save-settings");
    try {
      // Another device may have saved something since, or the changes lay here since an earlier visit.
      const present = readPaymentOverview(await client.getConnections(place));
      const saved = layChanges(kept.settings, kept.baseline, present.settings);
      const stamped = stampSurchargeAcknowledgements(saved, present.acknowledgementVersion);
      await client.saveSettings({ ...place, settings: stamped });
      patch({ overview: { ...present, settings: saved }, loadState: "ready" });
      // What was changed while it ran is still to be saved.
      usePaymentDraft.setState(({ changes }) => ({
        changes: changes?.storeId === storeId ? { ...changes, baseline: kept.settings } : changes,
      }));
      showNotification("Metodos de pago actualizados.");
      if (active) void load({ isBackground: true });
      return true;
    } catch (failure) {
      const error = describeFailure(failure, "No fue posible guardar los metodos de pago.");
      patch({ error });
      throw new Error(error, { cause: failure });
    } finally {
      begin("");
    }
  };

  const loadFirst = useEffectEvent(load);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another client is asked anew
  useEffect(() => {
    if (active) void loadFirst();
    return () => {
      lastLoad.current++;
    };
  }, [active, client]);

  const save = useEffectEvent(saveCatalogPaymentSettings);
  const register = useEffectEvent(onSaveRegistration);
  useEffect(() => {
    register(() => save());
    return () => register();
  }, []);

  const change = (changes: Partial<CatalogPaymentSettings>) =>
    usePaymentDraft.setState({
      changes: { storeId, baseline: overview.settings, settings: { ...settings, ...changes } },
    });
  const changeAdjustment = (id: GatewayId, adjustment: CatalogPaymentAdjustment) =>
    change({ adjustments: { ...settings.adjustments, [id]: adjustment } });

  return { ...state, place, client, canManage, settings, change, changeAdjustment, load, run };
}

export type PaymentSettings = ReturnType<typeof usePaymentSettings>;

function describeFailure(failure: unknown, fallback: string): string {
  return firstText(failure instanceof Error ? failure.message : "", fallback);
}
