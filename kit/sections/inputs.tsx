import { useState } from 'react';
import { FocusReleaseArea, KeyboardKeepRegion } from '@/ui_kit/inputs/focus_rules';
import { FormBackdrop } from '@/ui_kit/inputs/form_backdrop';
import { FormInputField } from '@/ui_kit/inputs/form_input_field';
import { SingleLineField } from '@/ui_kit/inputs/single_line_field';
import { TextArea } from '@/ui_kit/inputs/text_area';
import { digitsOnly } from '@/ui_kit/inputs/text_entry';
import OutlineShield from '~icons/ic/outline-shield';
import RoundPhoneAndroid from '~icons/ic/round-phone-android';

export default function Inputs() {
  const [name, setName] = useState('');
  const [note, setNote] = useState('今晚八点之后都可以，最好是声音好听的。');
  const [phone, setPhone] = useState('');
  const [code, setCode] = useState('');
  return (
    <FocusReleaseArea>
      <div className="flex flex-col gap-12 p-16">
        <SingleLineField
          value={name}
          onChange={setName}
          maxLength={24}
          placeholder="群名称（选填，不填按成员昵称生成）"
        />
        <KeyboardKeepRegion>
          <TextArea
            value={note}
            onChange={setNote}
            minLines={2}
            maxLines={4}
            maxLength={200}
            placeholder="备注"
          />
          <button type="button" className="self-start text-13 text-accent" onClick={() => setNote('')}>
            清空备注
          </button>
        </KeyboardKeepRegion>
        <div className="relative -mx-16 flex h-520 flex-col justify-center gap-12 px-22">
          <FormBackdrop />
          <div className="relative flex flex-col gap-12">
            <FormInputField
              icon={<RoundPhoneAndroid />}
              value={phone}
              onChange={setPhone}
              filter={digitsOnly}
              maxLength={11}
              inputMode="numeric"
              action="next"
              placeholder="请输入手机号"
            />
            <FormInputField
              icon={<OutlineShield />}
              value={code}
              onChange={setCode}
              filter={digitsOnly}
              maxLength={6}
              inputMode="numeric"
              placeholder="短信验证码"
              obscure
              trailing={<span className="text-13 font-bold text-accent">获取验证码</span>}
            />
          </div>
        </div>
      </div>
    </FocusReleaseArea>
  );
}
