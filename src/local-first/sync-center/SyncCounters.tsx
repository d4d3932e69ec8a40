/** The figures above a list of what waits. */
export function SyncCounters({ counters }: { counters: readonly (readonly [label: string, count: number])[] }) {
  // The label is the key of its box, so labels must differ within one list. The count follows its
  // label in the markup, and flex-col-reverse shows it above.
  return (
    <dl className="grid grid-cols-3 gap-2 sm:grid-cols-6">
      {counters.map(([label, count]) => (
        <div key={label} className="flex flex-col-reverse rounded-card border border-line px-1 py-2 text-center">
          <dt className="truncate text-muted text-small">{label}</dt>
          <dd className="font-semibold text-title tabular-nums">{count}</dd>
        </div>
      ))}
    </dl>
  );
}
