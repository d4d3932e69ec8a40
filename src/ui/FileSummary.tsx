/**
 * Draws a file's name, an optional note and its counted figures as plain markup, with no state or
 * handlers of its own.
 */
interface FileSummaryProps {
  fileName: string;
  note?: string;
  /**
   * Each label doubles as the React key, so no two may be equal. Three fit in a row; a fourth
   * starts the next.
   */
  figures: readonly (readonly [label: string, count: number])[];
}

/** What a chosen file holds, before anything is taken over from it. */
export function FileSummary({ fileName, note, figures }: FileSummaryProps) {
  return (
    <>
      <section>
        <p className="text-muted text-small">Archivo</p>
        <p className="wrap-anywhere font-medium">{fileName}</p>
        {note && <p className="text-muted text-small">{note}</p>}
      </section>
      <dl className="grid grid-cols-3 gap-2">
        {figures.map(([label, count]) => (
          <div
            key={label}
            className="flex flex-col-reverse justify-end rounded-card border border-line p-3 text-center"
          >
            <dt className="text-muted text-small">{label}</dt>
            <dd className="font-semibold text-title tabular-nums">{count}</dd>
          </div>
        ))}
      </dl>
    </>
  );
}
