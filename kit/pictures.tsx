/*
 * Shows the logo editor, colour pickers, store logos and imported pictures, each in several
 * states. A single piece of state holds the full props of the open editor, and the buttons and the
 * file input all fill it through `start`. Saving stores the result and closes the editor, after
 * which the result appears below as a picture with a short caption. The busy example takes a
 * different way out: a timer closes it.
 */
import { type ChangeEvent, useState } from "react";
import { ResolvedImportImage } from "../src/inventory/import/ResolvedImportImage";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { ColorPicker } from "../src/ui/images/ColorPicker";
import {
  LogoEditorModal,
  type LogoEditorModalProps,
  type LogoEditorSaveResult,
} from "../src/ui/images/LogoEditorModal";
import { readLogoFile } from "../src/ui/images/readLogoFile";
import { StoreLogoView } from "../src/ui/images/StoreLogoView";
import { QuorviEmblem } from "../src/ui/QuorviEmblem";
import { Section } from "./Section";

/**
 * Wider than it is tall, 400 by 240, so that square and 3:4 frames have something to crop or fit.
 * It draws only a circle and a triangle, so the background shows around them.
 */
const DRAWING = `<svg xmlns="http://www.w3.org/2000/svg" width="400" height="240"><circle cx="120" cy="120" r="90" fill="#0f766e"/><path d="M200 210 290 30l90 180z" fill="#b45309"/></svg>`;
/**
 * The encoding is needed because the drawing's colours contain `#`, which would otherwise end the
 * data of the URL and start a fragment.
 */
const SAMPLE = { src: `data:image/svg+xml,${encodeURIComponent(DRAWING)}`, background: "#fff" };

/**
 * No store at all, a plain logo, and the same logo with a tint. Each entry's JSON text becomes its
 * React key, so two equal entries would clash.
 */
const LOGOS = [
  null,
  { customLogo: SAMPLE.src },
  { customLogo: SAMPLE.src, customLogoTintEnabled: true, customLogoTintColor: "#b91c1c" },
];

/**
 * Only what differs from the defaults in `start`. An entry with `busyLabel` opens through
 * `startBusy`, and the last one brings its own `editor`, which replaces the sample drawing. The
 * limit of 307_200 bytes is 300 × 1024.
 */
const EDITORS: { name: string; props: Partial<LogoEditorModalProps> }[] = [
  { name: "Logo", props: { enableTintControls: true } },
  {
    name: "Foto",
    props: { title: "Ajustar foto de perfil", saveLabel: "Usar foto", allowBackgroundControls: false },
  },
  { name: "Foto vertical", props: { frameAspectRatio: "3:4", allowBackgroundControls: false, maxBytes: 307_200 } },
  { name: "Foto con texto", props: { allowTextControls: true, allowBackgroundControls: false, maxBytes: 307_200 } },
  { name: "Ocupado", props: { busyLabel: "Subiendo..." } },
  { name: "Imagen dañada", props: { editor: { src: "data:image/png;base64,AAAA" } } },
];

/**
 * Pictures from other sites: one that the site provides, one that is still requested from the cloud, one that came from
 * the cloud, and one that can't be found.
 */
const IMPORTED = [
  { source: SAMPLE.src, resolve: async () => "" },
  { source: "data:image/png;base64,AAAA", resolve: () => new Promise<string>(() => {}) },
  { source: "data:image/png;base64,BBBB", resolve: async () => SAMPLE.src },
  { source: "data:image/png;base64,CCCC", resolve: async () => "" },
];

export function Pictures() {
  // Undefined means closed. The modal is mounted only while props are here, so each opening after
  // a close starts with a new modal.
  const [open, setOpen] = useState<LogoEditorModalProps>();
  // Both pickers share this value, so a choice in the first also shows in the disabled one.
  const [color, setColor] = useState("#0f766e");
  // Stays after the editor closes, until the next save. The caption skips the five characters of
  // `data:` and shows the next ten: a PNG gives `image/png;`, followed by the length of the whole
  // data URL.
  const [saved, setSaved] = useState<LogoEditorSaveResult>();

  const close = () => setOpen(undefined);
  // The given props are spread last, so they win over the sample drawing and over the handlers for
  // cancel and save.
  const start = (props: Partial<LogoEditorModalProps>) =>
    setOpen({
      editor: SAMPLE,
      onCancel: close,
      // Keeps the result before closing, since the closed editor is unmounted and nothing else
      // here holds its picture.
      onSave: (result) => {
        setSaved(result);
        close();
      },
      ...props,
    });
  // A file dialog that is left without a choice gives an empty list, and `files` itself may be
  // null. In both cases `file` is undefined and nothing opens. Otherwise the editor opens once the
  // file has been read.
  const startWithFile = async ({ target }: ChangeEvent<HTMLInputElement>) => {
    const [file] = target.files ?? [];
    if (file) start({ editor: await readLogoFile(file), enableTintControls: true });
  };
  // Shows the editor as it looks while a picture is uploaded, and closes it after a while.
  const startBusy = (props: Partial<LogoEditorModalProps>) => {
    // `busy` follows the spread, so it holds whatever the props say. `close` runs 3,000 ms later
    // and doesn't wait for a save.
    start({ ...props, busy: true });
    setTimeout(close, 3_000);
  };

  return (
    <Section title="Imágenes y colores">
      <div className="grid grid-cols-2 gap-2">
        {EDITORS.map(({ name, props }) => (
          <QuorviSecondaryButton key={name} onClick={() => (props.busyLabel ? startBusy(props) : start(props))}>
            {name}
          </QuorviSecondaryButton>
        ))}
      </div>
      <div className="flex flex-wrap gap-2">
        <ColorPicker value={color} onChange={setColor} label="Color de la tienda" previewLabel={color} />
        <ColorPicker value={color} onChange={setColor} disabled />
        <span className="grid size-11 rounded-control bg-[#000000] p-1">
          <QuorviEmblem />
        </span>
        {LOGOS.map((store) => (
          <StoreLogoView key={JSON.stringify(store)} store={store} className="size-11" />
        ))}
      </div>
      <div className="flex flex-wrap gap-2">
        {IMPORTED.map(({ source, resolve }) => (
          <ResolvedImportImage
            key={source}
            source={source}
            resolver={{ resolve }}
            sourcePageUrl=""
            alt="Foto de otra página"
            className="size-20 rounded-control border border-line"
          />
        ))}
      </div>
      <input
        type="file"
        accept="image/*"
        aria-label="Elegir imagen"
        onChange={startWithFile}
        className="min-w-0 text-muted file:mr-3 file:min-h-11 file:rounded-control file:border file:border-line file:px-4 file:font-semibold file:text-ink"
      />
      {saved && (
        <figure className="flex items-center gap-3">
          <img
            src={saved.dataUrl}
            alt="Imagen guardada"
            className="size-20 rounded-control border border-line object-contain"
          />
          <figcaption className="min-w-0 text-muted text-small">
            {`${saved.background} ${saved.dataUrl.slice(5, 15)} ${saved.dataUrl.length}`}
          </figcaption>
        </figure>
      )}
      {open && <LogoEditorModal {...open} />}
    </Section>
  );
}
