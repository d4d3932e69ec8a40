import "./richText.css";
import { type ClipboardEvent, type InputEvent, useRef, useState } from "react";
import { useUndoScan } from "../scanner/useUndoScan";
import { getCaretOffset, getSelectedRange, selectRange, setCaretOffset } from "./caret";
import { LinkForm } from "./LinkForm";
import { RichTextToolbar } from "./RichTextToolbar";
import { insertLink, insertPlainText, writeSizesInPixels, ZERO_WIDTH_SPACE } from "./textCommands";
import { useEditedHtml } from "./useEditedHtml";
import { useTextEditing } from "./useTextEditing";

export interface RichTextEditorProps {
  /** HTML, or an older plain text. */
  value?: string;
  onChange: (html: string) => void;
  /** Also offers fonts and sizes. */
  typographyTools?: boolean;
  /** What the text is for. */
  label?: string;
}

/** Where a store writes what its buyers read. */
export function RichTextEditor({
  value = "",
  onChange,
  typographyTools = false,
  label = "Texto",
}: RichTextEditorProps) {
  const area = useRef<HTMLDivElement>(null);
  const [linkText, setLinkText] = useState<string>();
  const { report, reportSoon } = useEditedHtml(area, value, onChange);
  const { style, edit, getSelectedText } = useTextEditing(area, report);
  useUndoScan(
    () => area.current && rememberText(area.current),
    (putBack) => putBack?.(),
  );

  const followInput = ({ nativeEvent, currentTarget }: InputEvent<HTMLDivElement>) => {
    const isEmptied = nativeEvent.inputType.startsWith("delete") && !readText(currentTarget);
    const caret = isEmptied && getSelectedRange(currentTarget);
    // Setting the caret anew ends the bold or the colour of deleted text.
    if (caret) selectRange(caret);
    writeSizesInPixels(currentTarget);
    reportSoon();
  };
  const paste = (event: ClipboardEvent) => {
    event.preventDefault();
    const text = event.clipboardData.getData("text/plain");
    if (text) edit(() => insertPlainText(text));
  };

  return (
    <div className="flex flex-col gap-2">
      <RichTextToolbar
        style={style}
        edit={edit}
        typographyTools={typographyTools}
        onLink={() => setLinkText(getSelectedText())}
      />
      {linkText !== undefined && (
        <LinkForm
          initialText={linkText}
          onInsert={(text, address) => {
            setLinkText(undefined);
            edit(() => insertLink(address, text));
          }}
          onCancel={() => setLinkText(undefined)}
        />
      )}
      {/* biome-ignore lint/a11y/useSemanticElements: no field of the browser's own holds a formatted text */}
      <div
        ref={area}
        role="textbox"
        aria-multiline
        aria-label={label}
        tabIndex={0}
        contentEditable
        suppressContentEditableWarning
        autoCorrect="off"
        spellCheck={false}
        onInput={followInput}
        onPaste={paste}
        onBlur={report}
        // Dropped content would bring its own style.
        onDrop={(event) => event.preventDefault()}
        className={`quorvi-rich-editor max-h-56 min-h-36 overflow-y-auto overscroll-contain rounded-control border border-line bg-surface px-3 py-2 focus:outline-2 focus:outline-ink focus:-outline-offset-1 ${typographyTools ? "text-[1rem]/6" : "text-input"}`}
      />
    </div>
  );
}

/** Remembers the text before a key that may be the first of a scanned code. */
function rememberText(area: HTMLElement): (() => void) | undefined {
  if (!area.matches(":focus")) return undefined;
  const [copy, caret] = [area.cloneNode(true), getCaretOffset(area)];
  return () => {
    area.replaceChildren(...copy.childNodes);
    setCaretOffset(area, caret);
    area.dispatchEvent(new InputEvent("input", { bubbles: true, inputType: "historyUndo" }));
  };
}

const readText = ({ textContent }: HTMLElement) => textContent.replaceAll(ZERO_WIDTH_SPACE, "").trim();
