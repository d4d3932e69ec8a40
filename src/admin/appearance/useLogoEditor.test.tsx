/*
 * Runs the logo hook in an empty component, with the reading of files and the fetching of the
 * stored logo replaced by mocks. The tests decide when a picture arrives, and check which one
 * reaches the editor, what is written to the form and which blob addresses are released.
 */
import { act, type ChangeEvent } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import type { LogoEditorSaveResult } from "../../ui/images/LogoEditorModal";
import { readStoreSettings, type StoreSettingsForm } from "../settings/storeSettingsForm";
import { useLogoEditor } from "./useLogoEditor";

/**
 * `vi.mock` is moved above the imports, so the functions that its factories use must be created by
 * `vi.hoisted` to exist by then.
 */
const { files, storedLogo } = vi.hoisted(() => ({ files: { read: vi.fn() }, storedLogo: { fetch: vi.fn() } }));
vi.mock("../../ui/images/readLogoFile", () => ({ readLogoFile: files.read }));
vi.mock("../../ui/images/storeLogoSource", () => ({ resolveStoreLogoSource: storedLogo.fetch }));

const show = prepareTestPage();
const showNotification = vi.fn();
const adjusted = { dataUrl: "data:adjusted", background: "#fff" } as LogoEditorSaveResult;
const device = { primaryColor: "#0f766e", darkModeEnabled: false, textScale: 1 };
let values: StoreSettingsForm;
let logo: ReturnType<typeof useLogoEditor>;

function Editor() {
  // Patches the form in place and renders nothing itself; the tests read the result from `values`.
  const change = (patch: object) => Object.assign(values, patch);
  logo = useLogoEditor({ values, change, showNotification });
  return null;
}

const pick = () => ({ target: { files: [new File([], "foto.png")] } }) as unknown as ChangeEvent<HTMLInputElement>;

// One test makes the reading fail and others change the form, so both are set up anew each time.
beforeEach(() => {
  vi.clearAllMocks();
  vi.stubGlobal("URL", { revokeObjectURL: vi.fn() });
  files.read.mockResolvedValue({ src: "data:picked", background: "black" });
  const store = { id: "s1", customLogo: "https://logo", customLogoBg: "#0f766e" };
  values = readStoreSettings(store, device);
  show(<Editor />);
});

test("a logo that arrives after its screen was left, or another file was chosen, opens nothing", async () => {
  const arrivals: ((logo: object) => void)[] = [];
  // Keeps each fetch open until the test calls its `resolve`, which is why `adjustPresent` isn't
  // awaited below: that would wait forever.
  storedLogo.fetch.mockImplementation(() => new Promise((resolve) => arrivals.push(resolve)));
  act(() => void logo.adjustPresent());
  expect(logo.isLoading).toBe(true);
  await act(() => logo.adjustFile(pick()));
  // The file began a newer attempt, so the first fetch may no longer open anything. Its blob still
  // has to be released, since no editor will do it.
  await act(async () => arrivals[0]?.({ src: "blob:late", revokeOnClose: true }));
  expect(logo).toMatchObject({ isLoading: false, editor: { src: "data:picked" } });
  expect(URL.revokeObjectURL).toHaveBeenCalledWith("blob:late");

  // `adjustPresent` does nothing while an editor is open, so the picked file has to be closed
  // before the second fetch can start.
  act(() => logo.close());
  act(() => void logo.adjustPresent());
  act(() => logo.close());
  await act(async () => arrivals[1]?.({ src: "blob:later", revokeOnClose: true }));
  expect(logo).toMatchObject({ isLoading: false, editor: null });
});

test("a file that is no picture is told of, and opens nothing", async () => {
  files.read.mockRejectedValue(new Error("invalid-logo-dimensions"));
  await act(() => logo.adjustFile(pick()));
  expect(logo.editor).toBeNull();
  expect(showNotification).toHaveBeenCalledWith("No se pudo procesar el logo", "error");
});

test("the present logo is adjusted on its own ground, and replaced or removed in the form alone", async () => {
  // The first fetch finds the logo and the second finds none, which leads to the message further
  // down.
  storedLogo.fetch.mockResolvedValueOnce({ src: "blob:logo", revokeOnClose: true }).mockResolvedValueOnce(null);
  await act(() => logo.adjustPresent());
  expect(logo.editor).toMatchObject({ src: "blob:logo", background: "#0f766e", tintEnabled: false });
  act(() => logo.apply(adjusted));
  expect(values).toMatchObject({ customLogo: "data:adjusted", customLogoBg: "#fff" });
  // Applying also closes the editor, and closing releases the blob that the hook took over.
  expect(URL.revokeObjectURL).toHaveBeenCalledWith("blob:logo");

  await act(() => logo.adjustPresent());
  expect(showNotification).toHaveBeenCalledWith(expect.stringContaining("No se pudo cargar el logo actual."), "error");
  act(() => logo.remove());
  expect(values).toMatchObject({ customLogo: "", customLogoAsset: null, customLogoBg: "black" });
});
