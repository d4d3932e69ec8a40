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
  /** On the poster until somebody writes another. */
  storeName: string;
  persist: Persist;
}

/**
 * How the store's poster looks, wherever it was changed last. A change is kept on the device at once, and in the cloud when it
 * has been quiet for a moment; only looking at the poster writes nothing.
 */
export function usePosterSettings({ store, storeName, persist }: PosterOwner) {
  const defaults = getDefaultCatalogQrSettings(
    normalizeHexColor(store.customLogoTintColor || store.primaryColor) || DEFAULT_TINT,
  );
  const [local, setLocal] = useState(() => readLocalCatalogQrSettings(store.id));
  const settings = chooseCatalogQrSettings(local, store.catalogQrSettings, defaults);
  // As they stand in their fields: half a colour, or a space before the next word.
  const [typed, setTyped] = useState<Partial<CatalogQrSettings>>({});
  const { sendLater, sendPending } = useDelayedSending(persist);

  const sendMissed = useEffectEvent(() => {
    if (isCatalogQrSettingsNewer(local, store.catalogQrSettings)) persist(settings);
  });
  useEffect(() => sendMissed(), []);

  const change = (patch: Partial<CatalogQrSettings>) => {
    setTyped({ ...typed, ...patch });
    const changed = normalizeCatalogQrSettings({ ...settings, ...patch }, defaults);
    // Whoever leaves the store's name as it is goes on with the next one, too.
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
    /** Somebody has left a field: it shows what counts now. */
    endTyping: () => setTyped({}),
    sendPending,
  };
}

const QUIET_MS = 650;

/** What isn't sent when the page goes is sent when the poster opens the next time. */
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
