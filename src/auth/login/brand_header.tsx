const slideIn = 'login-slide-in';

export const BrandHeader = () => (
  <header data-testid="numberAuthBrand" className="login-fade-in flex flex-col items-center">
    <img
      src="/assets/logo/1024x1024-Transparent.png"
      alt=""
      className={`${slideIn} size-[clamp(72px,11.5cqh,92px)]`}
    />
    <h1
      className={`${slideIn} mt-[calc(7px*var(--compact))] -mr-2 text-[1.625rem] leading-none font-black tracking-[2px]`}
    >
      Tavrel
    </h1>
    <p className="mt-[calc(8px*var(--compact))] text-13 font-semibold text-secondary">
      找到合拍的人，开一局刚刚好
    </p>
  </header>
);
