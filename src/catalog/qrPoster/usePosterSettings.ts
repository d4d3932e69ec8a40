import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { normalizeHexColor } from "../../core/rules/colours";
import { DEFAULT_TINT } from "../../ui/images/logoFrame";
import {
  type CatalogQrSettings,
  chooseCatalogQrSettings,
  getCatalogQrSettingsSignature,
  getDefaultCatalogQrSettings,
  isCatalogQrSettingsNewer,
  normalizeCatalogQrSettings,
  readLocalCatalogQrSettings,
  stampCatalogQrChange,
  writeLocalCatalogQrSettings,
} from "./posterSettings";

type Persist = (settings: CatalogQrSettings) => unknown;

interface PosterOwner {
  store: StoreRecord;
  /** The name on the poster, unless another one was entered. */
  storeName: string;
  persist: Persist;
}

/**
 * Holds the look of the store's poster, with the latest change from any device. Changes are stored on the device at
 * once, and in the cloud after a short pause. Just opening the poster changes nothing.
 */
export function usePosterSettings({ store, storeName, persist }: PosterOwner) {
  const defaults = getDefaultCatalogQrSettings(
    normalizeHexColor(store.customLogoTintColor || store.primaryColor) || DEFAULT_TINT,
  );
  const [local, setLocal] = useState(() => readLocalCatalogQrSettings(store.id));
  const settings = chooseCatalogQrSettings(local, store.catalogQrSettings, defaults);
  // The texts as they were typed, which may be incomplete, such as half a colour code or a space before the next word.
  const [typed, setTyped] = useState<Partial<CatalogQrSettings>>({});
  const { sendLater, sendPending } = useDelayedSending(persist);

  const sendMissed = useEffectEvent(() => {
    if (isCatalogQrSettingsNewer(local, store.catalogQrSettings)) persist(settings);
  });
  useEffect(() => sendMissed(), []);

  const change = (patch: Partial<CatalogQrSettings>) => {
    setTyped({ ...typed, ...patch });
    const changed = normalizeCatalogQrSettings({ ...settings, ...patch }, defaults);
    // If the text equals the store's name it isn't stored, so that the poster follows when the store is renamed.
    if (changed.displayName === storeName) changed.displayName = "";
    if (getCatalogQrSettingsSignature(changed) === getCatalogQrSettingsSignature(settings)) return;
    changed.updatedAt = stampCatalogQrChange(settings);
    setLocal(changed);
    writeLocalCatalogQrSettings(store.id, changed);
    sendLater(changed);
  };
  return {
    settings,
    fields: { ...settings, displayName: settings.displayName || storeName, ...typed },
    change,
    /** Called when a field is left, so that it shows the valid value. */
    endTyping: () => setTyped({}),
    sendPending,
  };
}

const QUIET_MS = 650;

/** Sends changes after a pause. If the page is closed before that, they are sent when the poster is opened again. */
function useDelayedSending(persist: Persist) {
  const pending = useRef<{ settings: CatalogQrSettings; timer: ReturnType<typeof setTimeout> }>(undefined);
  const sendPending = () => {
    if (!pending.current) return;
    const { settings, timer } = pending.current;
    clearTimeout(timer);
    pending.current = undefined;
    persist(settings);
  };
  const sendLater = (settings: CatalogQrSettings) => {
    clearTimeout(pending.current?.timer);
    pending.current = { settings, timer: setTimeout(sendPending, QUIET_MS) };
  };
  useEffect(() => () => clearTimeout(pending.current?.timer), []);
  return { sendLater, sendPending };
}
