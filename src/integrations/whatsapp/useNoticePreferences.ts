import { useRef, useState } from "react";
import { isSameValue } from "../../core/rules/fingerprint";
import { type ChosenTemplate, normalizeWhatsappNotificationPreferences } from "./whatsappPreferences";

/** Holds the preferences for a store's notices, as they are saved and as somebody is editing them. */
export function useNoticePreferences() {
  const [preferences, setPreferences] = useState(() => normalizeWhatsappNotificationPreferences());
  const [savedPreferences, setSavedPreferences] = useState(preferences);
  const wereRead = useRef(false);

  const keepPreferences = (value: unknown) => {
    wereRead.current = true;
    const known = normalizeWhatsappNotificationPreferences(value);
    setPreferences(known);
    setSavedPreferences(known);
  };

  return {
    preferences,
    hasUnsavedPreferences: !isSameValue(preferences, savedPreferences),

    /** Takes over what the cloud has saved. */
    keepPreferences,

    /** Takes over the first reading alone. A later one must not discard what somebody was about to save. */
    keepFirstPreferences(value: unknown) {
      if (!wereRead.current) keepPreferences(value);
    },

    changeEnabled: (enabled: boolean) => setPreferences((known) => ({ ...known, enabled })),

    changeEvent: (eventId: string, isOn: boolean) =>
      setPreferences((known) => ({ ...known, enabledEvents: { ...known.enabledEvents, [eventId]: isOn } })),

    changeTemplate: (eventId: string, changes: Partial<ChosenTemplate>) =>
      setPreferences((known) => {
        const { templates } = known;
        return { ...known, templates: { ...templates, [eventId]: { ...templates[eventId], ...changes } } };
      }),
  };
}
