export const CHAT_STICKERS = ['👍', '❤\uFE0F', '😂', '😍', '🔥', '🎉', '👏', '🙏', '💯', '✅', '❌', '⭐', '💪', '🤝', '👋', '🚀'] as const
