/*
 * Checks the upload field from picking a file to the patch it hands on, with the upload itself
 * replaced by a promise that the test settles by hand. That makes it possible to look at the field
 * halfway, to show another owner's field meanwhile, and to choose between success and failure.
 */
import { act, type ComponentProps } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { uploadPremiumStoreAsset } from "./imageAssets";
import { PremiumBuilderImageUploadField } from "./PremiumBuilderImageUploadField";

vi.mock("./imageAssets", () => ({ uploadPremiumStoreAsset: vi.fn() }));

type Upload = typeof uploadPremiumStoreAsset;
const show = prepareTestPage();
const onPatch = vi.fn();
/**
 * These three belong to the latest upload that was started. They are only set after `pick`, so a
 * test must pick a file before it reports progress or settles anything.
 */
let running: Parameters<Upload>[0];
let finish: (result: Awaited<ReturnType<Upload>>) => void;
let fail: (error: Error) => void;

beforeEach(() => {
  onPatch.mockClear();
  vi.mocked(uploadPremiumStoreAsset).mockImplementation((upload) => {
    running = upload;
    return new Promise((resolve, reject) => {
      finish = resolve;
      fail = reject;
    });
  });
});

const open = (props: Partial<ComponentProps<typeof PremiumBuilderImageUploadField>> = {}) =>
  show(<PremiumBuilderImageUploadField ownerId="hero" value="" storeId="s1" onPatch={onPatch} {...props} />);

/**
 * A script can't put a plain array into a file input's `files`, so the property is defined over
 * it. It is configurable because a test may pick twice with the same input. The async `act` lets
 * the upload start before the test goes on.
 */
async function pick(): Promise<void> {
  const picker = find<HTMLInputElement>("input[type=file]");
  const file = new File(["x"], "foto.webp", { type: "image/webp" });
  Object.defineProperty(picker, "files", { value: [file], configurable: true });
  await act(async () => picker.dispatchEvent(new Event("change", { bubbles: true })));
}

const readUpload = () => find("[data-premium-builder-media-upload]").textContent;
const asset = {
  path: "premiumStores/s1/brand/cover/a.webp",
  url: "https://quorvi.test/a.webp",
  contentType: "image/webp" as const,
  size: 1,
  width: 1_600,
  height: 700,
  uploadedAt: "",
};

test("an upload shows its progress on its own field, and its picture goes where it was picked for", async () => {
  open();
  await pick();
  act(() => running.onProgress?.({ transferred: 2, total: 5, percent: 40 }));
  const address = find<HTMLInputElement>("[data-premium-builder-media-url]");
  expect([readUpload(), findButton("Borrar").disabled, address.disabled]).toEqual(["40%", true, true]);

  // Another `ownerId` mounts a new field, which is at rest. The first upload still ends with the
  // `onPatch` it started with, so the picture can't land in the gallery.
  const onOtherPatch = vi.fn();
  open({ ownerId: "gallery", onPatch: onOtherPatch });
  expect(readUpload()).toBe("Subir");
  await act(async () => finish({ asset, warnings: [] }));
  expect(onPatch).toHaveBeenCalledExactlyOnceWith({ imageUrl: asset.url, imageAsset: asset });
  expect(onOtherPatch).not.toHaveBeenCalled();
});

test("the first advice is shown, or why there is no new picture", async () => {
  open();
  await pick();
  await act(async () => finish({ asset, warnings: ["Es pequeña.", "No es cuadrada."] }));
  expect(find("[role=status]").textContent).toBe("Es pequeña.");
  await pick();
  await act(async () => fail(new Error("Sin conexión a internet.")));
  // Still 1 call, from the first upload: a failed one patches nothing and leaves the earlier
  // picture in place.
  expect([find("[role=alert]").textContent, onPatch.mock.calls.length]).toEqual(["Sin conexión a internet.", 1]);

  // The new owner clears the earlier alert, so the message can only come from the missing store.
  open({ storeId: "", ownerId: "new" });
  await pick();
  expect(find("[role=alert]").textContent).toBe("Guarda o selecciona una tienda antes de subir imagenes.");
});

test("an address that is too long to be kept is refused by name, and another one leaves the uploaded file behind", () => {
  open();
  const address = find<HTMLInputElement>("[data-premium-builder-media-url]");
  // The filler alone has 2,048 characters, before the 20 of the address in front of it. The field
  // is then left with `focusout`, the event React listens to for `onBlur`.
  insert(address, `https://quorvi.test/${"a".repeat(2_048)}`);
  act(() => void address.dispatchEvent(new FocusEvent("focusout", { bubbles: true })));
  expect(find("[role=alert]").textContent).toContain("demasiado larga");
  expect(onPatch).not.toHaveBeenCalled();
  insert(address, "https://quorvi.test/b.webp");
  act(() => void address.dispatchEvent(new FocusEvent("focusout", { bubbles: true })));
  expect(onPatch).toHaveBeenCalledExactlyOnceWith({ imageUrl: "https://quorvi.test/b.webp", imageAsset: null });
});
