/** Looks like the screen that the page itself paints before any code is there, so the change from one to the other is not seen. */
export function LoadingScreen({ label = "Cargando Quorvi..." }: { label?: string }) {
  return (
    <div className="quorvi-startup-shell" role="status">
      <div className="quorvi-startup-shell__content">
        <span className="quorvi-startup-shell__logo">
          <img src="/pwa-icon-192-v10.png" alt="Quorvi" decoding="sync" />
        </span>
        <span className="quorvi-startup-shell__brand">Quorvi</span>
        <span className="quorvi-startup-shell__label">{label}</span>
        <span className="quorvi-startup-shell__track" aria-hidden>
          <span className="quorvi-startup-shell__progress" />
        </span>
      </div>
    </div>
  );
}
