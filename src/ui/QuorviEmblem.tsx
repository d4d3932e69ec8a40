/** The application's emblem in white lines, for a dark ground. It needs no file, so it shows where pictures don't load. */
export function QuorviEmblem({ className = "size-full" }: { className?: string }) {
  return (
    <svg
      viewBox="0 0 400 600"
      role="img"
      aria-label="Quorvi"
      fill="none"
      stroke="#ffffff"
      strokeWidth={14}
      strokeLinejoin="round"
      strokeLinecap="round"
      className={className}
    >
      {/* The head with its ears. */}
      <path d="M64 170 84 36l72 78q44-14 88 0l72-78 20 134q24 140-18 254-40 106-118 146-78-40-118-146-42-114-18-254Z" />
      {/* The shield between the eyes. */}
      <path d="m200 170 46 28v74q0 44-46 72-46-28-46-72v-74ZM200 170v174" />
      <path d="m92 222 34 16-12 32ZM308 222l-34 16 12 32Z" />
      <path d="M96 326q42 16 44 78-34-24-44-78ZM304 326q-42 16-44 78 34-24 44-78Z" />
      <path d="m200 378 34 20v40q0 28-34 48-34-20-34-48v-40ZM200 378v108" />
      {/* The chin. */}
      <path d="M172 524q28 18 56 0" />
    </svg>
  );
}
