/**
 * Combines 40 moods with 50 beings. Each row shifts the beings by one, so neighbours differ in
 * both parts, and no pair repeats because a mood meets each being once.
 */
const moods = (
  '爱睡觉的 会做梦的 不吃辣的 早起的 迷路的 慢半拍的 追风的 数星星的 ' +
  '喝汽水的 晒太阳的 怕冷的 爱唱歌的 不服输的 路过的 写日记的 等雨停的 ' +
  '熬夜的 爱笑的 想放假的 满级的 没网的 掉线的 捡装备的 跳伞的 ' +
  '躺赢的 认真的 安静的 嘴硬的 减肥中的 上班的 刚睡醒的 看海的 ' +
  '存钱的 背单词的 养花的 骑单车的 忘带伞的 爱拍照的 走神的 等外卖的'
).split(' ');

const beings = (
  '鲸鱼 橘猫 柴犬 水母 刺猬 考拉 企鹅 海豹 树懒 仓鼠 ' +
  '兔子 小鹿 狐狸 浣熊 鹦鹉 猫头鹰 海獭 熊猫 河马 蜗牛 ' +
  '布丁 汤圆 饭团 薯条 奶茶 西瓜 柠檬 蘑菇 土豆 年糕 ' +
  '云朵 月亮 小行星 北极光 晚风 春天 雨滴 海浪 火车 风筝 ' +
  '射手 法师 骑士 辅助 打野 船长 厨师 邮差 店长 同学'
).split(' ');

/** The names of two thousand generated users. */
export const crowdNames: string[] = beings.flatMap((_, row) =>
  moods.map((mood, column) => `${mood}${beings[(row + column) % beings.length]}`),
);
