/*
 * Lets the user place and style a watermark, with a live preview above and the controls below. The
 * settings come in as a prop and each edit goes out through `updateWatermark`, so the editor keeps
 * no copy of its own; its state is only which tab is selected and whether the large preview is
 * open. Gestures on the photo and the sliders below end in the same `change` function, which is
 * why they can't drift apart. Closing neither saves nor reverts anything, because the edits have
 * reached the form by then.
 */
import { Maximize2, X } from "lucide-react";
import { useRef, useState } from "react";
import { releaseWatermarkLayer } from "../../../inventory/media/watermark/watermarkPlacement";
import type {
  CatalogWatermarkLayer,
  CatalogWatermarkSettings,
} from "../../../inventory/media/watermark/watermarkSettings";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { RowButton } from "../../../ui/controls/RowButton";
import { useCatalogWatermarkGesture } from "../../../ui/images/photoText/useCatalogWatermarkGesture";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { FullscreenPreview } from "./FullscreenPreview";
import { LayerControls } from "./LayerControls";
import { LayerSource } from "./LayerSource";
import { LayerTabs } from "./LayerTabs";
import { changeLayer, switchWatermark, type UpdateWatermark } from "./layerEdits";
import { MarkedSample } from "./MarkedSample";
import { useEditorBars } from "./useEditorBars";

interface CatalogWatermarkEditorModalProps {
  settings: CatalogWatermarkSettings;
  /** Changes the watermark in the settings' form. Nothing is stored before that is saved. */
  updateWatermark: UpdateWatermark;
  /**
   * The words offered for a mark without text. It goes to the switch, to the tabs that add a layer
   * and to the text controls.
   */
  storeName: string;
  /** The store's logo. Empty if it has none. */
  logoCandidate: string;
  /** One of the store's photos. Empty if it has none. */
  sampleImage: string;
  /**
   * Called by the modal itself, by the cross in the preview and by the button at the bottom, all
   * with the same effect.
   */
  onClose: () => void;
}

/**
 * The editor for the watermark on a catalog's photos. It can be changed with gestures on a photo, or with the controls
 * below.
 */
export default function CatalogWatermarkEditorModal(props: CatalogWatermarkEditorModalProps) {
  const { settings, updateWatermark, storeName, logoCandidate, onClose } = props;
  // The tab last asked for. It may point past the end for a moment after a layer was removed, so
  // read `active` instead.
  const [selected, select] = useState(0);
  // Keeps the index within the list: with tab 1 selected and one layer left, min(1, 0) gives 0. An
  // empty list gives -1, for which there is no layer.
  const active = Math.min(selected, settings.layers.length - 1);
  // Undefined if there are no layers, and then the panel below is left out. The panel's key is the
  // index, so a change of tab mounts new controls and an error message or a half-read file of one
  // layer doesn't show up under the other.
  const layer = settings.layers[active];
  // The controls leave out the index and so change the active layer. A gesture passes its own,
  // because the mark under the finger need not be the one whose tab is open.
  const change = (next: Partial<CatalogWatermarkLayer>, index = active) => updateWatermark(changeLayer(index, next));
  useEditorBars();
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Marca de agua del catálogo"
      fullscreen
      hideHeader
      zIndex="z-770"
      backLayerId="admin:catalog:watermark-editor"
      backLayerPriority={945}
      // The phone's own bars have the colour of this editor, and not that of other dialogs.
      disableNativeVisualState
      panelStyle={{ background: "var(--app-surface-2)" }}
      bodyClassName="flex flex-col overflow-hidden! p-0!"
    >
      <PreviewBand {...props} active={active} onSelect={select} onChangeLayer={change} />
      <div
        data-quorvi-modal-scroll-area="true"
        className="quorvi-scroll-surface flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto overscroll-contain bg-surface p-4 *:shrink-0"
      >
        <div className="mx-auto flex w-full max-w-2xl flex-col gap-4">
          <QuorviSwitch
            label="Activar marca de agua"
            description="Se incrusta en las copias publicadas; tus fotos originales se conservan."
            checked={settings.enabled}
            onChange={({ target }) => updateWatermark(switchWatermark(target.checked, storeName))}
          />
          <LayerTabs
            layers={settings.layers}
            active={active}
            onSelect={select}
            updateWatermark={updateWatermark}
            storeName={storeName}
          />
          {layer && (
            <div key={active} role="tabpanel" className="flex flex-col gap-4">
              <LayerSource layer={layer} change={change} storeName={storeName} logoCandidate={logoCandidate} />
              <LayerControls layer={layer} change={change} storeName={storeName} />
            </div>
          )}
        </div>
        <div data-quorvi-modal-actions="true" className="mt-auto! px-[max(16px,calc(50%-20rem))]!">
          <QuorviPrimaryButton onClick={onClose} className="w-full">
            Listo
          </QuorviPrimaryButton>
        </div>
      </div>
    </QuorviModal>
  );
}

/**
 * Adds to the editor's own props what links the photo with the tabs. `onChangeLayer` gets a whole
 * layer here, where the controls send only the fields that changed.
 */
interface PreviewBandProps extends CatalogWatermarkEditorModalProps {
  active: number;
  onSelect: (index: number) => void;
  onChangeLayer: (layer: CatalogWatermarkLayer, index: number) => void;
}

/**
 * Shows the sample photo with its marks, which can be dragged, turned and resized there. Touching
 * a mark can also select its tab through `onSelect`.
 */
function PreviewBand({ settings, sampleImage, active, onClose, onSelect, onChangeLayer }: PreviewBandProps) {
  // The large preview is mounted only while this is true, so it needs no closed state of its own.
  const [isFullscreen, setIsFullscreen] = useState(false);
  // Shared by the gesture hook and the sample below: the element that the hook knows must be the
  // one on which the marks are drawn.
  const frameRef = useRef<HTMLDivElement>(null);
  // With the watermark switched off the hook gets an empty list, so there is nothing to grab. The
  // returned handlers are spread onto the sample's frame, before its own props, which would win if
  // a name were the same.
  const handlers = useCatalogWatermarkGesture({
    frameRef,
    layers: settings.enabled ? settings.layers : [],
    onSelectLayer: onSelect,
    placeLayer: releaseWatermarkLayer,
    onChangeLayer,
  });
  // The inner box is a size container, so 100cqw and 100cqh mean the space left under the heading.
  // The photo's height is also held to 31% of the visible height: with 800px visible that is
  // 248px, and the square that replaces a missing photo gets 28%, which is 224px. Touch scrolling
  // is off on the sample and the modal's swipe is told to ignore the band, as both would compete
  // with dragging a mark.
  return (
    <section
      aria-label="Previsualización"
      data-quorvi-modal-swipe-ignore="true"
      className="flex h-[46%] shrink-0 flex-col gap-2 border-line border-b bg-surface-2 px-4 pt-1 pb-3"
    >
      <div className="-mr-2 flex items-center">
        <h2 className="min-w-0 flex-1 font-semibold">Previsualización</h2>
        <RowButton
          icon={Maximize2}
          name="Ver previsualización en pantalla completa"
          onClick={() => setIsFullscreen(true)}
        />
        <RowButton icon={X} name="Cerrar editor" onClick={onClose} />
      </div>
      <div className="grid min-h-0 flex-1 place-items-center [container-type:size]">
        <MarkedSample
          {...handlers}
          ref={frameRef}
          role="group"
          aria-label="Previsualización de marca de agua"
          src={sampleImage}
          room={{ width: "100cqw", height: "min(100cqh, var(--visible-height) * 0.31)" }}
          side="min(100cqh, var(--visible-height) * 0.28)"
          mark={{ settings, variant: "fullscreen", interactive: true, activeLayer: active }}
          className="touch-none"
        />
      </div>
      <p className="mx-auto max-w-2xl text-center text-caption text-muted [.quorvi-modal-keyboard-active_&]:hidden [@media(max-height:30rem)]:hidden">
        Arrastra cada marca con un dedo. Usa dos dedos para girarla y cambiar su tamaño. Selecciona una pestaña para
        ajustar sus detalles.
      </p>
      {isFullscreen && (
        <FullscreenPreview settings={settings} sampleImage={sampleImage} onClose={() => setIsFullscreen(false)} />
      )}
    </section>
  );
}
