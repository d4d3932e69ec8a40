import { act } from "react";
import { expect, test, vi } from "vitest";
import {
  requestNativeCameraPermission,
  requestNativePhotoLibraryPermission,
} from "../../../../core/native/permissions";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { findButton, prepareTestPage } from "../../../../ui/controls/testing/testPage";
import { blankProductForm } from "../../productForm";
import { PhotoSection } from "./PhotoSection";

vi.mock("../../../../core/native/permissions");
const show = prepareTestPage();

function openSection(images: string[], opened: InventoryProduct | null = null) {
  const showNotification = vi.fn();
  show(
    <PhotoSection
      form={{ ...blankProductForm, images }}
      change={() => {}}
      opened={opened}
      settings={{ inventory: [], restaurantMode: false, photoAspectRatio: "1:1", showNotification }}
    />,
  );
  return showNotification;
}

test("a phone that keeps its camera or its photos to itself says what to do", async () => {
  vi.mocked(requestNativeCameraPermission).mockResolvedValue(false);
  vi.mocked(requestNativePhotoLibraryPermission).mockRejectedValue(new Error("plugin"));
  const showNotification = openSection([]);
  await act(async () => findButton("Tomar foto").click());
  await act(async () => findButton("Subir Imagen").click());
  expect(showNotification.mock.calls).toEqual([
    ["La camara no fue autorizada. Activa el permiso para tomar fotos.", "error"],
    ["Las fotos no fueron autorizadas. Activa el permiso para subir imagenes.", "error"],
  ]);
});

test("small copies of stored photos are shown, and photos that are too many stand out", () => {
  const images = Array.from({ length: 27 }, (_, index) => `https://files.test/${index}`);
  const ref = { url: images[1], thumbUrl: "https://files.test/small" };
  openSection(images, { id: "coffee", name: "Café", inventoryMediaStorage: { refs: [ref] } } as InventoryProduct);
  const pictures = [...document.querySelectorAll("img")];
  expect(pictures.slice(0, 3).map(({ src }) => src)).toEqual([images[0], ref.thumbUrl, images[2]]);
  expect(pictures.filter((picture) => picture.closest(".grayscale"))).toEqual(pictures.slice(25));
  expect(document.body.textContent).toContain("27/25 fotos. Estas pasado por 2; elimina o reordena antes de guardar.");
});
