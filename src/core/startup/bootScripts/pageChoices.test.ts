/*
 * Checks what a page decides from its address before the application runs: which manifest it
 * links, which ground it is painted on and whether it opens the staff's application. The main
 * table puts all three questions to the same address, with a dark theme stored, so a row shows
 * whether that theme is used or overruled. The later tests vary the stored theme and the host
 * alone.
 */
import { expect, test } from "vitest";
import { chooseBootTheme, chooseManifest, isChatEdition, opensStaffApplication, type PageAddress } from "./pageChoices";

const DARK_THEME = JSON.stringify({ background: "#121214", darkMode: true });
const ANDROID_SHELL = { hostname: "localhost", origin: "https://localhost" };

/**
 * The base only makes the path parseable. Entries in `rest` win, so a row can replace the host or
 * mark the page as installed.
 */
function at(pathAndQuery: string, rest: Partial<PageAddress> = {}): PageAddress {
  const { pathname, search } = new URL(pathAndQuery, "http://quorvi.localhost");
  return { hostname: "quorvi.localhost", pathname, search, ...rest };
}

const APP = "/manifest.webmanifest";
const CHAT = "/manifest-chats.webmanifest";
const WHITE = "#ffffff";
/**
 * The same colour as in `DARK_THEME`: a row that expects it proves that the stored theme was used.
 */
const STORED = "#121214";
const MARKETING = "#07090d";

test.each([
  { page: "the home page", address: at("/"), manifest: undefined, ground: MARKETING, staff: false },
  { page: "the privacy page", address: at("/privacidad/"), manifest: undefined, ground: MARKETING, staff: false },
  { page: "the sign-in page", address: at("/LOGIN"), manifest: APP, ground: STORED, staff: true },
  { page: "an asked-for screen", address: at("/?open=sales"), manifest: APP, ground: STORED, staff: true },
  { page: "the installed application", address: at("/", { isInstalled: true }), ground: STORED, staff: true },
  { page: "the Android shell", address: at("/", ANDROID_SHELL), manifest: undefined, ground: STORED, staff: true },
  {
    page: "the chat edition",
    address: at("/?open=chats&source=chat_pwa"),
    manifest: CHAT,
    ground: STORED,
    staff: true,
  },
  { page: "a catalog", address: at("/Catalogo/la-esquina"), manifest: undefined, ground: WHITE, staff: false },
  { page: "a customer form", address: at("/cliente/abc"), manifest: APP, ground: WHITE, staff: false },
  { page: "a path that only begins like a catalog's", address: at("/catalogos"), manifest: APP, ground: STORED },
  { page: "a store's own host", address: at("/x", { hostname: "tienda.quorvi.localhost" }), ground: WHITE },
  {
    page: "the www host beside its home page",
    address: at("/x", { hostname: "www.quorvi.localhost" }),
    ground: WHITE,
  },
  {
    page: "a host below a store's",
    address: at("/x", { hostname: "a.b.quorvi.localhost" }),
    manifest: APP,
    ground: STORED,
  },
])("$page has its manifest and its ground from the first frame", ({ address, manifest, ground, staff = false }) => {
  // A row that leaves out `manifest` expects none, and one that leaves out `staff` expects false.
  expect(chooseManifest(address)).toBe(manifest);
  expect(chooseBootTheme(address, DARK_THEME).background).toBe(ground);
  expect(opensStaffApplication(address)).toBe(staff);
});

// A dark ground counts as dark even where `darkMode` is false. A colour not written with six hex
// digits, such as "black" or "#000", gives way to white, while `darkMode` still decides `isDark`.
test.each([
  { stored: { background: "#1a1a1a", darkMode: false }, theme: { background: "#1a1a1a", isDark: true } },
  { stored: { background: "#808080", darkMode: false }, theme: { background: "#808080", isDark: false } },
  { stored: { background: "black", darkMode: true }, theme: { background: WHITE, isDark: true } },
  { stored: { background: "#000" }, theme: { background: WHITE, isDark: false } },
  { stored: null, theme: { background: WHITE, isDark: false } },
])("the last theme $stored gives the ground $theme", ({ stored, theme }) => {
  // For the last row this stores the text "null", which is valid JSON without a theme in it.
  expect(chooseBootTheme(at("/login"), JSON.stringify(stored))).toEqual(theme);
});

test("a broken or missing theme leaves a light ground", () => {
  expect(chooseBootTheme(at("/login"), "{")).toEqual(chooseBootTheme(at("/login"), null));
});

test("the chat edition also has hosts of its own", () => {
  // The name must be a whole part of the host; "mi-quorvichat" only contains it.
  expect(isChatEdition(at("/", { hostname: "quorvichat.example.co" }))).toBe(true);
  expect(isChatEdition(at("/", { hostname: "mi-quorvichat.example.co" }))).toBe(false);
});
