import { showInfoToast } from '@/ui_kit/overlays/toasts';
import { askImageCaptcha } from '@/ui_kit/prompts/image_captcha_dialog';

const later = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

let pictures = 0;
async function loadCaptcha() {
  await later(600);
  if (++pictures % 4 === 0) throw new Error('图形验证码加载失败');
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="160" height="60"><rect width="160" height="60" fill="#e8e4ff"/><text x="24" y="42" font-size="34" letter-spacing="8">${1233 + pictures}</text></svg>`;
  return { key: String(pictures), picture: `data:image/svg+xml,${encodeURIComponent(svg)}` };
}

async function checkCaptcha(key: string, code: string) {
  await later(800);
  if (code !== String(1233 + Number(key))) throw new Error('图形验证码错误');
}

const prompts: Record<string, () => Promise<unknown>> = {
  图形验证码: () => askImageCaptcha({ loadCaptcha, submit: checkCaptcha }),
};

export default function Prompts() {
  const ask = async (question: () => Promise<unknown>) => {
    const answer = await question();
    showInfoToast(`回答：${JSON.stringify(answer) ?? '没有'}`);
  };
  return (
    <div className="flex flex-wrap gap-10 p-16">
      {Object.entries(prompts).map(([name, question]) => (
        <button
          key={name}
          type="button"
          className="rounded-14 bg-surface px-14 py-10 text-13"
          onClick={() => ask(question)}
        >
          {name}
        </button>
      ))}
    </div>
  );
}
