import { randomUUID } from 'node:crypto';
import { refuse } from '../routes';
import { type World, worldPart } from '../world';

const smsCode = '246810';
const pictureCode = '8888';
const codeLifetime = 5 * 60_000;

/** A code is valid only for the purpose that it was sent for. */
export type SmsPurpose =
  'login' | 'bind_phone_new' | 'phone' | 'password' | 'fund_password' | 'cancellation' | 'guardian';

interface SmsProof {
  phone: string;
  purpose: SmsPurpose;
  code: string;
}

class Codes {
  private readonly pictures = new Set<string>();
  private readonly sms = new Map<string, number>();

  constructor(private readonly world: World) {}

  newPicture(): string {
    const uuid = randomUUID();
    this.pictures.add(uuid);
    return uuid;
  }

  /** A captcha can be answered only once, right or wrong. */
  checkPicture(uuid: string, code: string) {
    if (!this.pictures.delete(uuid)) refuse('图形验证码已失效，请重新获取');
    if (code !== pictureCode) refuse('图形验证码错误');
  }

  sendSms(phone: string, purpose: SmsPurpose) {
    this.sms.set(`${purpose}:${phone}`, this.world.now() + codeLifetime);
  }

  /** Checks and uses up all codes of a form. If one is wrong, all stay valid. */
  takeSms(...proofs: SmsProof[]) {
    for (const { phone, purpose, code } of proofs) {
      if ((this.sms.get(`${purpose}:${phone}`) ?? 0) <= this.world.now())
        refuse('短信验证码已失效，请重新获取');
      if (code.trim() !== smsCode) refuse('短信验证码错误');
    }
    for (const { phone, purpose } of proofs) this.sms.delete(`${purpose}:${phone}`);
  }
}

export const codesIn = worldPart((world) => new Codes(world));
