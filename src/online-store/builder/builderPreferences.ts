import { createPreferenceStore } from "../../core/preferences/preferenceStore";

/** "simple" offers only texts, pictures and colours; "pro" offers all tools. */
export type PremiumExperienceMode = "simple" | "pro";

const preferences = createPreferenceStore({
  definitions: {
    experienceMode: {
      key: "quorvi:premium-builder:experience-mode",
      normalize: (value): PremiumExperienceMode => (value === "pro" ? "pro" : "simple"),
    },
    trayCollapsed: {
      key: "quorvi:premium-builder:tray-collapsed",
      normalize: (value) => (value === "1" ? "1" : "0"),
    },
  },
});

export const readPremiumBuilderExperienceMode = () => preferences.read("experienceMode");
export const writePremiumBuilderExperienceMode = (mode: unknown) => preferences.write("experienceMode", mode);

/** Returns whether the strip of blocks below the canvas is collapsed. */
export const readPremiumBuilderTrayCollapsed = () => preferences.read("trayCollapsed") === "1";
export const writePremiumBuilderTrayCollapsed = (isCollapsed: boolean) =>
  preferences.write("trayCollapsed", isCollapsed ? "1" : "0");
