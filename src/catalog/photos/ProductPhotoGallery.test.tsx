/*
 * Checks that the gallery reports a photo's ratio from its thumbnail while the photo itself is
 * still loading.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { find, prepareTestPage } from "../../ui/controls/testing/testPage";
import { ProductPhotoGallery } from "./ProductPhotoGallery";

// Hoisted above the imports, so that matchMedia already exists when the imported modules run.
vi.hoisted(() => {
  vi.stubGlobal("matchMedia", () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
});

const show = prepareTestPage();

test("a photo that is still on its way has its frame's shape from its small copy", async () => {
  // Decoding never finishes, which keeps the thumbnail on screen.
  Object.assign(HTMLImageElement.prototype, { decode: () => new Promise(() => {}) });
  const onImageMeasure = vi.fn();
  show(
    <ProductPhotoGallery
      images={["https://example.com/foto.jpg"]}
      previewImages={["https://example.com/foto-mini.jpg"]}
      photoIndex={0}
      frameRatio={1}
      onImageMeasure={onImageMeasure}
      onMovePhoto={vi.fn()}
      onPhotoIndexChange={vi.fn()}
      onEnlarge={vi.fn()}
    />,
  );
  await act(async () => {});
  const copy = find<HTMLImageElement>("[src$='foto-mini.jpg']");
  // Sets the size by hand, as no real file is loaded: 150 / 200 = 0.75.
  Object.defineProperties(copy, { naturalWidth: { value: 150 }, naturalHeight: { value: 200 } });
  act(() => void copy.dispatchEvent(new Event("load")));
  expect(onImageMeasure).toHaveBeenCalledExactlyOnceWith(0.75);
});
