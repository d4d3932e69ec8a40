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
  /** True while the section is open. Nothing is loaded before. */
  active: boolean;
  client: CatalogClient;
  ownerUid: string;
  storeId: string;
  canManage: boolean;
  showNotification: ShowNotification;
  /**
   * Receives the function that saves these settings together with all others. Called without one when the component is
   * removed.
   */
  onSaveRegistration: (save?: () => Promise<boolean>) => void;
}

interface PanelState {
  loadState: "idle" | "loading" | "ready" | "error";
  overview: CatalogPaymentOverview;
  /** The reason why the last request failed. */
  error: string;
  /** The key of the running operation, by which its button is recognized. There is only one at a time. */
  busyKey: string;
}

type RunPaymentOperation = (
  busyKey: string,
  action: () => Promise<unknown>,
  successMessage?: string,
) => Promise<boolean>;

/**
 * Loads and changes how one store receives its buyers' money. The calling component must belong to that store alone, so
 * that late answers don't reach another one. Settings wait until everything is saved, and are then merged with the
 * cloud's present ones. Operations such as connecting a gateway are sent at once.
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
      // If the panel is already shown, it stays. Otherwise there is nothing to show except the button to try again.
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

  /** Saves the settings. An error is thrown to the caller, who shows it. */
  const saveCatalogPaymentSettings = async (): Promise<boolean> => {
    if (!isDirty || !kept) return false;
    if (!canManage) throw new Error("No tienes permisos para guardar los metodos de pago.");
    if (runningKey.current) throw new Error("Espera a que termine la operacion actual.");
    begin("save-settings");
    try {
      // The present settings are loaded first, because another device may have saved some since the changes were made.
      const present = readPaymentOverview(await client.getConnections(place));
      const saved = layChanges(kept.settings, kept.baseline, present.settings);
      const stamped = stampSurchargeAcknowledgements(saved, present.acknowledgementVersion);
      await client.saveSettings({ ...place, settings: stamped });
      patch({ overview: { ...present, settings: saved }, loadState: "ready" });
      // Changes that were made during saving are still unsaved.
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
