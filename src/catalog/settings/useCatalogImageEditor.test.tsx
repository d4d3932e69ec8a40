/*
 * Runs the picture editor's hook in a small component and follows pictures from the moment they
 * are picked or opened until a form field or a callback receives them. The component puts the
 * hook's latest result into `editors`, and patches land in the shared `values`. The steps of the
 * test therefore build on each other and must keep their order.
 */
import { act, type ChangeEvent } from "react";
import { expect, test, vi } from "vitest";
import { readStoreSettings, type StoreSettingsForm } from "../../admin/settings/storeSettingsForm";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import type { LogoEditorSaveResult } from "../../ui/images/LogoEditorModal";
import { readLogoFile } from "../../ui/images/readLogoFile";
import { useCatalogImageEditor } from "./useCatalogImageEditor";

// No real picture is decoded, so the empty `File` from `pick` is enough to open the editor.
vi.mock("../../ui/images/readLogoFile", () => ({
  readLogoFile: vi.fn(async () => ({ src: "data:picked", background: "black" })),
}));

const show = prepareTestPage();
const showNotification = vi.fn();
const adjusted = { dataUrl: "data:adjusted", background: "#fff" } as LogoEditorSaveResult;
const catalogCategories = [
  { id: "pan", name: "Pan" },
  { id: "cafe", name: "Café", imageUrl: "https://cafe" },
];
const device = { primaryColor: "", darkModeEnabled: false, textScale: 1 };
const values = readStoreSettings({ id: "s1", catalogCategories }, device);
let editors: ReturnType<typeof useCatalogImageEditor>;

function Editors() {
  // The patch changes the same object that the hook was given, so the hook sees it even without a
  // new render.
  const change = (patch: Partial<StoreSettingsForm>) => Object.assign(values, patch);
  editors = useCatalogImageEditor({ values, change, showNotification });
  return null;
}

const pick = () => ({ target: { files: [new File([], "foto.png")] } }) as unknown as ChangeEvent<HTMLInputElement>;

test("the catalog's pictures go where they were taken for", async () => {
  show(<Editors />);
  // Looks up `editors.editor` at the time of the call, because each render replaces it with one
  // that knows the current request.
  const save = () => act(() => void editors.editor.onSave(adjusted));
  const [, coffee] = values.catalogCategories;
  if (coffee) act(() => editors.editCatalogCategoryImage(coffee));
  expect(editors.editor).toMatchObject({
    editor: { src: "https://cafe" },
    saveLabel: "Usar imagen",
    maxBytes: 307_200,
  });
  save();
  expect(values.catalogCategories.map(({ imageUrl }) => imageUrl)).toEqual(["", "data:adjusted"]);

  const keep = vi.fn();
  act(() => editors.editCatalogAboutBlockImage(" https://about ", keep));
  save();
  expect(keep).toHaveBeenCalledWith("data:adjusted");

  // The review only begins when all three photos are there.
  const statuses = [];
  for (const photo of ["verificationFront", "verificationBack", "verificationSelfie"] as const) {
    await act(() => editors.openCatalogImageEditor(pick(), photo));
    save();
    expect(editors.editor.editor).toBeNull();
    statuses.push(values.catalogVerificationStatus);
  }
  expect(statuses).toEqual(["identity_required", "identity_required", "pending_review"]);
  expect(values).toMatchObject({ catalogVerificationFront: "data:adjusted", catalogStatus: "blocked" });

  // From here on every reading of a file fails, so this step has to come last.
  vi.mocked(readLogoFile).mockRejectedValue(new Error("invalid-logo-dimensions"));
  await act(() => editors.openCatalogImageEditor(pick(), "verificationBack"));
  expect(showNotification).toHaveBeenCalledWith("No se pudo procesar la imagen", "error");
});
