import { type CSSProperties, useLayoutEffect } from "react";
import { shallow } from "zustand/shallow";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { setNativeSystemBars } from "../../core/native/systemBars";
import { getContrastTextColor } from "../../core/rules/colours";
import { clampTextScale } from "../../core/rules/textScale";
import { writeStored } from "../../core/runtime/deviceStorage";
import { type Appearance, isPageDark, useDeviceAppearance } from "../state/appearance";
import { useCollections } from "../state/collections";
import { type DeviceScope, getDeviceScope, useDeviceScope } from "../state/deviceScope";
import { keepDeviceChoice, readDeviceChoice } from "./deviceChoices";
import { isLostOnGround, readLocalPrimaryColor, saveLocalPrimaryColor } from "./storeColour";

/**
 * The open store's colour, night mode and the size of the letters, as this device shows them:
 *
 *   a store opens ──> what was chosen for it is read ──> the page and the phone's bars are painted ──> the next start
 *                                                        begins in these colours, before any of this code is there
 */
const NIGHT_MODE = "quorvi-local-dark-mode";
const TEXT_SCALE = "quorvi-local-text-scale";

/** Paints the page, and answers what the application's root element carries. */
export function useAppearance(): { className: string; style: CSSProperties } {
  const { identity, uid, storeId } = useDeviceScope();
  const storeColor = useCollections(({ stores }) => stores.find(({ id }) => id === storeId)?.primaryColor);
  useLayoutEffect(() => {
    function follow(): void {
      const chosen = readAppearance({ identity, uid, storeId }, storeColor);
      if (!shallow(chosen, useDeviceAppearance.getState())) useDeviceAppearance.setState(chosen);
    }
    follow();
    // A choice made in another window holds for the whole device.
    addEventListener("storage", follow);
    return () => removeEventListener("storage", follow);
  }, [identity, uid, storeId, storeColor]);

  const appearance = useDeviceAppearance();
  useLayoutEffect(() => paintPage(appearance), [appearance]);
  return { className: appearance.nightModeEnabled ? "quorvi-dark" : "", style: describeStoreColor(appearance) };
}

export function setNightModeEnabled(nightModeEnabled: boolean): void {
  keepDeviceChoice(NIGHT_MODE, getDeviceScope(), nightModeEnabled ? "1" : "0");
  useDeviceAppearance.setState({ nightModeEnabled });
}

export function setTextScale(value: unknown): void {
  const textScale = clampTextScale(value);
  keepDeviceChoice(TEXT_SCALE, getDeviceScope(), String(textScale));
  useDeviceAppearance.setState({ textScale });
}

/** Sets the store's colour on this device only: its record and its catalog keep theirs. */
export function setStoreDisplayColor(value: unknown): void {
  useDeviceAppearance.setState({ primaryColor: saveLocalPrimaryColor(getDeviceScope().storeId, value) });
}

function readAppearance(scope: DeviceScope, storeColor: unknown): Appearance {
  const { identity, uid, storeId } = scope;
  const ownColor = readLocalPrimaryColor(uid, storeId, storeColor);
  return {
    nightModeEnabled: readNightMode(scope),
    primaryColor: readLocalPrimaryColor(identity, storeId, ownColor),
    textScale: clampTextScale(readDeviceChoice(TEXT_SCALE, scope) ?? getDefaultTextScale()),
  };
}

/** A store that is new here begins as the page looks, and stays so whatever is chosen for others. */
function readNightMode(scope: DeviceScope): boolean {
  const chosen = readDeviceChoice(NIGHT_MODE, scope);
  if (chosen !== null) return chosen === "1";
  const isDark = isPageDark();
  keepDeviceChoice(NIGHT_MODE, scope, isDark ? "1" : "0");
  return isDark;
}

const getDefaultTextScale = () => (matchMedia("(min-width: 1024px)").matches ? 1.08 : 1);

/** The style for the store's colour. Without it, buttons look like text, in the theme's colours. */
function describeStoreColor({ primaryColor, nightModeEnabled }: Appearance): CSSProperties {
  if (isLostOnGround(primaryColor, nightModeEnabled)) return {};
  return {
    "--store-primary-color": primaryColor,
    "--store-primary-contrast": getContrastTextColor(primaryColor),
  } as CSSProperties;
}

function paintPage({ nightModeEnabled, primaryColor, textScale }: Appearance): void {
  const ground = nightModeEnabled ? "#000000" : "#ffffff";
  const variables = {
    "--quorvi-boot-bg": ground,
    "--app-theme-color": ground,
    "--app-accent-color": primaryColor,
    "--quorvi-text-scale": String(textScale),
    "--quorvi-native-nav-bar-color": ground,
    "--quorvi-system-bar-color": "transparent",
    "--top-system-bar-color": "transparent",
  };
  const { classList, dataset, style } = document.documentElement;
  classList.toggle("quorvi-native-android-runtime", isQuorviNativeAndroid());
  for (const [name, value] of Object.entries(variables)) style.setProperty(name, value);
  style.colorScheme = nightModeEnabled ? "dark" : "light";
  dataset.quorviBootTheme = style.colorScheme;
  document.querySelector('meta[name="theme-color"]')?.setAttribute("content", ground);
  // The page's first script reads it at the next start.
  writeStored("quorvi-boot-theme-v1", JSON.stringify({ background: ground, darkMode: nightModeEnabled }));
  void setNativeSystemBars({ darkMode: nightModeEnabled }).catch(() => {});
}
