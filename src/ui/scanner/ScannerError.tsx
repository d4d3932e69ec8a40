/**
 * Shows an error that screen readers announce when it appears.
 */
export function ScannerError({ children }: { children: string }) {
  return (
    <p role="alert" className="rounded-card bg-bad-ground p-3 text-bad">
      {children}
    </p>
  );
}
