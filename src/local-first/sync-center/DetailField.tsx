/** A value with its name, inside a `dl`. Nothing for what is empty; a zero is a value. */
export function DetailField({ label, value }: { label: string; value?: string | number | boolean | null }) {
  if (!value && value !== 0) return null;
  return (
    <div className="min-w-0">
      <dt className="text-muted text-small">{label}</dt>
      <dd className="wrap-anywhere tabular-nums">{String(value)}</dd>
    </div>
  );
}
