/*
 * Opens prompts that ask for a captcha, a password, text, a rating or a date, and shows the answer
 * in a toast. Small local functions take the place of a server: they wait a little, then accept
 * the input or throw, so loading and error states can be seen. The captcha loader and its checker
 * belong together, since the checker recomputes the expected code from the key that the loader
 * issued. Two PIN pads and a slider are placed directly on the page.
 */
import { formatDate } from '@/core/values/times';
import { Tappable } from '@/ui_kit/basics/tappable';
import { FormDraft } from '@/ui_kit/inputs/form_draft';
import { showInfoToast } from '@/ui_kit/overlays/toasts';
import { pickDate } from '@/ui_kit/prompts/date_wheel_picker';
import { askFundPassword } from '@/ui_kit/prompts/fund_password';
import { askImageCaptcha } from '@/ui_kit/prompts/image_captcha_dialog';
import { PinPad } from '@/ui_kit/prompts/pin_pad';
import { askServiceRating, noRating } from '@/ui_kit/prompts/service_rating';
import { SlideToConfirm } from '@/ui_kit/prompts/slide_to_confirm';
import { openTextEditPage } from '@/ui_kit/prompts/text_edit_page';
import { askText } from '@/ui_kit/prompts/text_prompt_dialog';
import { askShortText } from '@/ui_kit/prompts/text_prompt_sheet';

const later = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/**
 * Lives outside any component, so the count runs on when the captcha prompt is closed and opened
 * again.
 */
let pictures = 0;
async function loadCaptcha() {
  await later(600);
  // The counter rises before the test, so loads 4, 8, 12 and so on fail, and a failed load still
  // uses up its number.
  if (++pictures % 4 === 0) throw new Error('图形验证码加载失败');
  // The first load draws 1234 and the fifth draws 1238. The number must use the same offset as
  // checkCaptcha.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="160" height="60"><rect width="160" height="60" fill="#e8e4ff"/><text x="24" y="42" font-size="34" letter-spacing="8">${1233 + pictures}</text></svg>`;
  // The SVG is percent-encoded because characters such as # in its colours would otherwise end the
  // data address early.
  return { key: String(pictures), picture: `data:image/svg+xml,${encodeURIComponent(svg)}` };
}

async function checkCaptcha(key: string, code: string) {
  await later(800);
  // The key '1' expects the code '1234', matching the picture drawn for it. Throwing is how the
  // prompt learns that the code was refused.
  if (code !== String(1233 + Number(key))) throw new Error('图形验证码错误');
}

/**
 * Serves both PIN pads. Six digits can never equal the four-digit code, so the longer pad ends in
 * the error whatever is typed.
 */
async function checkPin(code: string) {
  await later(700);
  if (code !== '1234') throw new Error('密码错误');
}

/**
 * Computed once when the module loads and used as the last date that can be picked.
 */
const today = formatDate(new Date());

const prompts: Record<string, () => Promise<unknown>> = {
  图形验证码: () => askImageCaptcha({ loadCaptcha, submit: checkCaptcha }),
  资金密码: () =>
    askFundPassword({
      title: '送出「璀璨王冠」',
      note: '礼物将送给 南枝，款项从消费账户扣除金豆',
      details: [
        ['收礼人', '南枝'],
        ['礼物', '璀璨王冠'],
        ['金额', '268.00 金豆'],
      ],
    }),
  原因: () =>
    askText({
      title: '撤回纠纷',
      hint: '请填写撤回原因，订单将恢复到纠纷前状态',
      note: '撤回后订单继续进行，双方仍可再次发起纠纷。',
      confirmLabel: '下一步',
      maxLength: 500,
      destructive: true,
    }),
  备注: () => askShortText({ title: '设置备注', hint: '仅自己可见', initialText: '南枝', maxLength: 10 }),
  // The prompt takes an async function that produces the options, not the options themselves. Here
  // load resolves to the same text as initialText.
  编辑页: () =>
    openTextEditPage(async () => ({
      load: async () => '周末一起开黑。',
      title: '群简介',
      hint: '介绍一下这个群',
      initialText: '周末一起开黑。',
      maxLength: 30,
      draftKey: 'kit_text',
      onSave: () => later(800),
    })),
  // A new draft object is made for each tap, under the same key and starting from noRating.
  评价: () => askServiceRating(new FormDraft('kit_review', noRating)),
  // The initial date is a leap day, which makes the number of days in February visible when the
  // year is changed.
  日期: () =>
    pickDate({ title: '选择生日', firstDate: '1900-01-01', initialDate: '2004-02-29', lastDate: today }),
};

export default function Prompts() {
  // The toast waits for the prompt to settle with an answer; undefined cannot be written as JSON,
  // so the fallback word stands in for it.
  const ask = async (question: () => Promise<unknown>) => {
    const answer = await question();
    showInfoToast(`回答：${JSON.stringify(answer) ?? '没有'}`);
  };
  return (
    <div className="flex flex-wrap gap-10 p-16">
      {Object.entries(prompts).map(([name, question]) => (
        <Tappable
          key={name}
          className="rounded-14 bg-surface px-14 py-10 text-13"
          onTap={() => ask(question)}
        >
          {name}
        </Tappable>
      ))}
      <div className="w-full">
        <PinPad length={4} onCompleted={checkPin} obscureDigits message="输入监护密码 1234" />
        <PinPad length={6} onCompleted={checkPin} message="验证码已过期" messageIsError />
      </div>
      <SlideToConfirm
        text="向右滑动，开启 青少年模式"
        onConfirm={async () => {
          // Keeps the slider waiting for 900 ms and then answers false instead of throwing, so the
          // confirmation ends without being granted.
          await later(900);
          return false;
        }}
      />
    </div>
  );
}
