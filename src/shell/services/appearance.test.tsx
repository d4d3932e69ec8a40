/*
 * Mounts useAppearance in a bare shell element and checks what it paints: the class and colour
 * variables on that element, and the text scale and colour scheme on the document's root. Choices
 * are made through the setters or put straight into localStorage. A change of store or account is
 * played by setting state, and one from another window by sending an event.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { chooseBootTheme } from "../../core/startup/bootScripts/pageChoices";
import { find, prepareTestPage } from "../../ui/controls/testing/testPage";
import { useCollections } from "../state/collections";
import { type InviteSession, useInvite } from "../state/invite";
import { type AuthUser, useSession } from "../state/session";
import { setNightModeEnabled, setStoreDisplayColor, setTextScale, useAppearance } from "./appearance";

const show = prepareTestPage();
let isWideScreen: boolean;

beforeEach(() => {
  localStorage.clear();
  isWideScreen = false;
  // The variable is read when matchMedia is called, so a test can still widen the screen before it
  // renders.
  vi.stubGlobal("matchMedia", () => ({ matches: isWideScreen }));
  // The document outlives a test, and a store without a choice of its own begins as the page
  // looks. Night mode left by one test would otherwise carry over into the next.
  document.documentElement.dataset.quorviBootTheme = "light";
  document.head.innerHTML = '<meta name="theme-color" content="#ffffff">';
  useInvite.setState({ session: null });
  useSession.setState({ authUser: { uid: "ana" } as AuthUser, activeStoreId: "faro" });
  useCollections.setState({ stores: [{ id: "faro", primaryColor: "#0F766E" }, { id: "norte" }] });
});

function Shell() {
  const { className, style } = useAppearance();
  return <div className={`quorvi-app-shell ${className}`} style={style} />;
}

function look() {
  const shell = find(".quorvi-app-shell");
  return {
    isDark: shell.classList.contains("quorvi-dark"),
    color: shell.style.getPropertyValue("--store-primary-color"),
    contrast: shell.style.getPropertyValue("--store-primary-contrast"),
    textScale: document.documentElement.style.getPropertyValue("--quorvi-text-scale"),
  };
}

/**
 * Feeds what paintPage has stored to the function that picks the colours at start, so a change of
 * the stored format on one side alone fails here.
 */
const readNextStart = () =>
  chooseBootTheme(
    { hostname: "quorvi.test", pathname: "/login", search: "" },
    localStorage.getItem("quorvi-boot-theme-v1"),
  );

test("night mode covers the page at once, the bars around it, and the first frame of the next start", () => {
  show(<Shell />);
  expect([look().isDark, readNextStart()]).toEqual([false, { background: "#ffffff", isDark: false }]);

  act(() => setNightModeEnabled(true));
  expect(look().isDark).toBe(true);
  expect(document.documentElement.style.colorScheme).toBe("dark");
  expect(find<HTMLMetaElement>("meta[name=theme-color]").content).toBe("#000000");
  expect(readNextStart()).toEqual({ background: "#000000", isDark: true });
});

test("each store keeps its own look on this device, and one that is new here begins as the page is", () => {
  show(<Shell />);
  act(() => {
    setNightModeEnabled(true);
    setTextScale(1.12);
    setStoreDisplayColor("#ffcc00");
  });
  const faro = { isDark: true, color: "#ffcc00", contrast: "#111827", textScale: "1.12" };
  expect(look()).toEqual(faro);

  act(() => useSession.setState({ activeStoreId: "norte" }));
  // The new store takes over the dark page, but neither the colour nor the letters: its record
  // names no colour, and the scale falls back to 1 on a narrow screen.
  expect(look()).toEqual({ isDark: true, color: "", contrast: "", textScale: "1" });
  // This is kept for "norte" alone. Going back to "faro" reads that store's own choices again, so
  // it is dark although the page has just been light.
  act(() => setNightModeEnabled(false));
  act(() => useSession.setState({ activeStoreId: "faro" }));
  expect(look()).toEqual(faro);
});

test("a look that is chosen in another window covers this one, too", () => {
  show(<Shell />);
  localStorage.setItem("quorvi-local-store-primary-color-faro", "#b91c1c");
  localStorage.setItem("quorvi-local-dark-mode-ana-faro", "1");
  // Browsers send this event to the other windows, not to the one that wrote, so the test has to
  // send it.
  act(() => void dispatchEvent(new Event("storage")));
  expect(look()).toMatchObject({ isDark: true, color: "#b91c1c" });
});

test("an invited device goes on with what its nameless account had chosen", () => {
  localStorage.setItem("quorvi-local-dark-mode-ana-faro", "1");
  localStorage.setItem("quorvi-local-text-scale-ana-faro", "1.08");
  useInvite.setState({ session: { ownerUid: "eva", profileId: "caja" } as InviteSession });
  show(<Shell />);
  // The colour comes from the store's record, where it is written in capitals, and arrives in
  // lower case.
  expect(look()).toMatchObject({ isDark: true, color: "#0f766e", textScale: "1.08" });

  // Nothing was stored under this uid, and 1.08 is not the default of a narrow screen. The look
  // can therefore only last if the first render kept the choices apart from the old uid.
  act(() => useSession.setState({ authUser: { uid: "another-nameless-one" } as AuthUser }));
  expect(look()).toMatchObject({ isDark: true, textScale: "1.08" });
});

// With nothing stored, the width decides between 1 and 1.08. A stored value wins over the width
// and is brought into range: 2 becomes 1.12 and 0.9 becomes 1. A word that is no number gives 1 as
// well, not the wide screen's 1.08.
test.each([
  { stored: null, isWide: false, textScale: "1" },
  { stored: null, isWide: true, textScale: "1.08" },
  { stored: "2", isWide: true, textScale: "1.12" },
  { stored: "0.9", isWide: true, textScale: "1" },
  { stored: "grande", isWide: true, textScale: "1" },
])("a text scale of $stored is shown as $textScale (wide screen: $isWide)", ({ stored, isWide, textScale }) => {
  isWideScreen = isWide;
  if (stored) localStorage.setItem("quorvi-local-text-scale-ana-faro", stored);
  show(<Shell />);
  expect(look().textScale).toBe(textScale);
});

// Black on the night ground and white on the day ground can't be seen, so both variables are left
// out and read as empty. The dark blue still stands out enough at night and is kept. Short forms
// come out in full, as "#000" becomes "#000000".
test.each([
  { primaryColor: "#000", isNight: false, color: "#000000", contrast: "#ffffff" },
  { primaryColor: "#000", isNight: true, color: "", contrast: "" },
  { primaryColor: "#fff", isNight: false, color: "", contrast: "" },
  { primaryColor: "#fff", isNight: true, color: "#ffffff", contrast: "#111827" },
  { primaryColor: "#1e3a8a", isNight: true, color: "#1e3a8a", contrast: "#ffffff" },
])("a button in $primaryColor can be found at night: $isNight", ({ primaryColor, isNight, color, contrast }) => {
  localStorage.setItem("quorvi-local-dark-mode-ana-faro", isNight ? "1" : "0");
  useCollections.setState({ stores: [{ id: "faro", primaryColor }] });
  show(<Shell />);
  expect(look()).toMatchObject({ color, contrast });
});
