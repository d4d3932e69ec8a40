interface LoadingScreenProps {
  label?: string;
  /** The chat is an application of its own, with its own icon. */
  isChat?: boolean;
}

/** Looks like the screen that the page itself paints before any code is there, so the change from one to the other is not seen. */
export function LoadingScreen({ label = "Cargando Quorvi...", isChat = false }: LoadingScreenProps) {
  const brand = isChat ? "Quorvi Chat" : "Quorvi";
  return (
    <div className="quorvi-startup-shell" role="status">
      <div className="quorvi-startup-shell__content">
        <span className="quorvi-startup-shell__logo">
          <img src={isChat ? "/chat-icon-192-v5.png" : "/pwa-icon-192-v10.png"} alt={brand} decoding="sync" />
        </span>
        <span className="quorvi-startup-shell__brand">{brand}</span>
        <span className="quorvi-startup-shell__label">{label}</span>
        <span className="quorvi-startup-shell__track" aria-hidden>
          <span className="quorvi-startup-shell__progress" />
        </span>
      </div>
    </div>
  );
}
