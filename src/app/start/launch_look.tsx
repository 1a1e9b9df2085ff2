/** The look of the launch, as the HTML page draws it before any script has run. */
export const LaunchLook = () => (
  <div className="absolute inset-0 flex items-center justify-center bg-page-background" aria-hidden="true">
    <img src="/assets/logo/1024x1024-Transparent.png" alt="" className="size-160" />
  </div>
);
