import { createPreferenceStore } from "../../core/preferences/preferenceStore";

/** For whoever changes texts, pictures and colours; or with all tools. */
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

/** Whether the strip of blocks below the canvas is put away. */
export const readPremiumBuilderTrayCollapsed = () => preferences.read("trayCollapsed") === "1";
export const writePremiumBuilderTrayCollapsed = (isCollapsed: boolean) =>
  preferences.write("trayCollapsed", isCollapsed ? "1" : "0");
